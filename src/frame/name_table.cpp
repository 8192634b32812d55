// x04fag, x04fah, x04faj, x04fak, x04fal, x04fam: a hash table from names to the caller's records.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "frame/workspace.hpp"
#include "xel/internal/frame.h"

namespace {

// Finds the caller's records by name in a chained hash table. The first entry of a bucket lies in
// the bucket array itself, later ones in nodes handed out in sequence from first_block and then
// from further blocks. A null value marks a free bucket, so stored values must not be null. Names
// and records are kept as pointers only and have to outlive their use here. x04fag must succeed
// before other calls store or look up, because a cleared table has size 0.
constexpr Xel_HashNode empty_node{nullptr, "", nullptr};

bool empty(const Xel_HashNode& node) { return node.value == nullptr; }

// The hash of the ELF object format.
std::uint32_t hash(const char* name)
{
    std::uint32_t h = 0;
    for (; *name != '\0'; ++name) {
        h = (h << 4) + static_cast<unsigned char>(*name);
        // The top four bits are folded back and cleared, so h stays below 2^28 and the next shift
        // loses nothing. "ab" gives 0x61, then 0x610 + 0x62 = 0x672.
        const std::uint32_t top = h & 0xf0000000u;
        h ^= top >> 24;
        h &= ~top;
    }
    return h;
}

Xel_HashNode& bucket_of(const Xel_HashTable& table, const char* name)
{
    return table.buckets[hash(name) % static_cast<std::uint32_t>(table.size)];
}

// An odd number of at least 4n/3 buckets without small divisors; it need not be prime.
std::int64_t bucket_count(Integer n)
{
    const std::int64_t least = std::int64_t{4} * n / 3;
    if (least <= 29) return 29;

    std::int64_t candidate = least | 1;
    std::int64_t bound = (static_cast<std::int64_t>(std::sqrt(static_cast<double>(candidate))) | 1) - 2;
    std::int64_t square = bound * bound, step = 4 * bound + 4;
    const auto divisible = [&] {
        // Only odd divisors below bound are tried. For n = 36 the candidate is 49 and bound is 7,
        // so 3 and 5 are tried and 49 is accepted.
        for (std::int64_t divisor = 3; divisor < bound; divisor += 2)
            if (candidate % divisor == 0) return true;
        return false;
    };
    for (;; candidate += 2) {
        if (candidate > square) {
            step += 8;
            bound += 2;
            square += step;
        }
        if (!divisible()) return candidate;
    }
}

Xel_HashNode* new_nodes(std::ptrdiff_t count)
{
    xel::Workspace<Xel_HashNode> nodes(count);
    if (nodes) std::fill_n(static_cast<Xel_HashNode*>(nodes), count, empty_node);
    return nodes.release();
}

// Makes room for ten more addresses of blocks.
bool extend_blocks(Xel_HashTable& table)
{
    const Integer capacity = table.blocks_capacity + 10;
    // On failure the old array stays valid and in the table, so x04fah can still free it.
    void* const blocks = x04bcc(table.blocks, static_cast<std::size_t>(capacity) * sizeof *table.blocks);
    if (blocks == nullptr) return false;
    table.blocks = static_cast<Xel_HashNode**>(blocks);
    table.blocks_capacity = capacity;
    return true;
}

// Takes another block of nodes.
bool grow(Xel_HashTable& table)
{
    if (table.nblocks == table.blocks_capacity && !extend_blocks(table)) return false;
    Xel_HashNode* const block = new_nodes(table.block_size);
    if (block == nullptr) return false;
    table.blocks[table.nblocks++] = block;
    table.next_free = block;
    table.capacity += table.block_size;
    return true;
}

// Stores an entry in an empty bucket, or behind the last node of its chain.
Xel_HashStatus insert(Xel_HashTable& table, Xel_HashNode& bucket, void* value, const char* name)
{
    Xel_HashNode* node = &bucket;
    if (!empty(bucket)) {
        // Only chained nodes count in used and capacity. Growing just when they are equal means
        // that next_free has left no node of the old block unused.
        if (table.used == table.capacity && !grow(table)) return Xel_HashTableTooBig;
        while (node->next != nullptr) node = node->next;
        node = node->next = table.next_free++;
        ++table.used;
    }
    *node = {value, name, nullptr};
    return Xel_HashOK;
}

const Xel_HashNode* find(const Xel_HashNode& bucket, const char* name)
{
    // Chains start only behind a filled bucket, so an empty one ends the search.
    if (empty(bucket)) return nullptr;
    const Xel_HashNode* node = &bucket;
    while (node != nullptr && std::strcmp(node->name, name) != 0) node = node->next;
    return node;
}

}  // namespace

Xel_HashStatus x04fag(Xel_HashTable* table, Integer n)
{
    *table = {};
    const std::int64_t size = bucket_count(n);
    if (size > INT32_MAX) return Xel_HashTableTooBig;
    table->size = table->block_size = static_cast<Integer>(size);
    table->buckets = new_nodes(table->size);
    table->first_block = new_nodes(table->block_size);
    if (table->buckets == nullptr || table->first_block == nullptr || !extend_blocks(*table)) {
        // The table was cleared at the start, so whatever wasn't allocated is null here.
        x04fah(table);
        return Xel_HashTableTooBig;
    }
    table->next_free = table->first_block;
    table->capacity = table->block_size;
    return Xel_HashOK;
}

void x04fah(Xel_HashTable* table)
{
    // first_block isn't listed in blocks and is freed separately; the listed blocks must go before
    // their list.
    for (Integer i = 0; i < table->nblocks; ++i) xel::release(table->blocks[i]);
    xel::release(table->blocks);
    xel::release(table->first_block);
    xel::release(table->buckets);
    *table = {};
}

void* x04faj(const Xel_HashTable* table, const char* name)
{
    const Xel_HashNode* const node = find(bucket_of(*table, name), name);
    return node != nullptr ? node->value : nullptr;
}

// Doesn't look for the name first: of two entries with the same name, x04faj finds the earlier
// one.
void x04fak(Xel_HashTable* table, void* value, const char* name, Xel_HashStatus* status)
{
    *status = insert(*table, bucket_of(*table, name), value, name);
}

// Returns the value already stored under the name and leaves it in place. Null means that the name
// was new, and status tells whether it could be stored.
void* x04fal(Xel_HashTable* table, void* value, const char* name, Xel_HashStatus* status)
{
    Xel_HashNode& bucket = bucket_of(*table, name);
    *status = Xel_HashOK;
    if (const Xel_HashNode* const node = find(bucket, name)) return node->value;
    *status = insert(*table, bucket, value, name);
    return nullptr;
}

void x04fam(Xel_HashTable* table, const void* old_base, const void* new_base, Integer offset)
{
    // The old records may be gone: their addresses are only numbers.
    const auto distance = reinterpret_cast<std::uintptr_t>(new_base) - reinterpret_cast<std::uintptr_t>(old_base);
    for (Integer i = 0; i < table->size; ++i) {
        if (empty(table->buckets[i])) continue;
        for (Xel_HashNode* node = &table->buckets[i]; node != nullptr; node = node->next) {
            // Each record keeps its distance from the base: with bases 1000 and 5000, 1040 becomes
            // 5040, and offset 8 puts its name at 5048. Nodes stay in their buckets, so the text
            // of the names must not have changed.
            node->value = reinterpret_cast<void*>(reinterpret_cast<std::uintptr_t>(node->value) + distance);
            node->name = static_cast<const char*>(node->value) + offset;
        }
    }
}
