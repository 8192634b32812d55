// m01cuc: sorts a linked list; equal records keep their order.
#include <utility>

#include "frame/records.hpp"

namespace {

class List {
public:
    List(std::ptrdiff_t offset, Xel_Compare compare, bool ascending)
        : offset_(offset), compare_(compare), ascending_(ascending)
    {
    }

    // Whether the list ends within the number of records that a sort takes. In one that runs into itself a record comes
    // round again while it is remembered, which is for longer and longer stretches (Brent's method).
    bool ends(void* record) const
    {
        void* remembered = nullptr;
        std::size_t stretch = 1;
        for (std::size_t count = 1; record != nullptr; ++count, record = next(record)) {
            if (record == remembered || count > xel::most_elements) return false;
            if (count == stretch) {
                remembered = record;
                stretch *= 2;
            }
        }
        return true;
    }

    // A merge sort that needs no memory but the links.
    void* sort(void* record) const
    {
        // The run at level k is of 2^k records, which stood before those of the lower levels.
        void* runs[29] = {};
        while (record != nullptr) {
            void* run = record;
            record = next(record);
            next(run) = nullptr;
            void** level = runs;
            for (; *level != nullptr; ++level) run = merge(std::exchange(*level, nullptr), run);
            *level = run;
        }
        void* sorted = nullptr;
        for (void* const run : runs)
            if (run != nullptr) sorted = sorted == nullptr ? run : merge(run, sorted);
        return sorted;
    }

private:
    void*& next(void* record) const { return *reinterpret_cast<void**>(static_cast<char*>(record) + offset_); }

    // Joins two sorted lists. Of equal records the earlier one goes first, so that they keep their order.
    void* merge(void* earlier, void* later) const
    {
        void* head;
        for (void** link = &head;;) {
            const Integer outcome = compare_(later, earlier);
            const bool overtakes = ascending_ ? outcome < 0 : outcome > 0;
            void*& run = overtakes ? later : earlier;
            *link = run;
            link = &next(run);
            run = *link;
            if (run == nullptr) {
                *link = overtakes ? earlier : later;
                return head;
            }
        }
    }

    std::ptrdiff_t offset_;
    Xel_Compare compare_;
    bool ascending_;
};

}  // namespace

void m01cuc(void** list, ptrdiff_t offset, Xel_Compare compare, Xel_SortOrder order, XelError* fail)
{
    const xel::Report report("m01cuc", fail);
    if (*list == nullptr) return report.success();
    if (!xel::accepts_order(report, order)) return;

    const List records(offset, compare, order == Xel_Ascending);
    if (!records.ends(*list)) return report.error<XE_CH_LOOP>();
    *list = records.sort(*list);
    report.success();
}
