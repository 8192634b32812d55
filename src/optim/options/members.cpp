/*
 * Reaches the members of an options record through their descriptions: the offset gives the place,
 * the kind gives the type to read or write there. The tables built from the .def files serve to
 * find a member by its number and to fill a fresh record, which initialise then copies over the
 * caller's. Settings does the access itself, and doesn't own the record it points to.
 */
#include "optim/options/members.hpp"

#include <cstring>

#include "frame/workspace.hpp"

namespace xel::optim {

namespace {

// Only the name is taken from each entry here; the descriptions themselves are the constants that
// the header makes from the same file.
constexpr Member optim_members[] = {
#define XEL_MEMBER(member, ...) option::member,
#include "optim/options/optim_members.def"
#undef XEL_MEMBER
};
constexpr Member ip_members[] = {
#define XEL_MEMBER(member, ...) ip_option::member,
#include "optim/options/ip_members.def"
#undef XEL_MEMBER
};

// Of two options with the same number, files would set the first.
template <std::size_t N>
constexpr bool have_numbers_of_their_own(const Member (&members)[N])
{
    // Each member is compared with those before it. Number 0 means that there is none, so it may
    // occur repeatedly.
    for (const Member& m : members)
        for (const Member* other = members; other != &m; ++other)
            if (m.number != 0 && m.number == other->number) return false;
    return true;
}
static_assert(have_numbers_of_their_own(optim_members));
static_assert(have_numbers_of_their_own(ip_members));

template <class Options, std::size_t N>
Options fresh_record(const Member (&members)[N])
{
    Options options{};
    options.init1 = marks[0];
    options.init2 = marks[1];
    // It needs a name because Settings keeps a reference to it.
    const Sizes none;
    const Settings fresh(none, &options);
    // Text and pointers are already empty from the braces above.
    for (const Member& m : members)
        if (m.kind != Member::text && m.kind != Member::pointer) fresh.set(m, m.unset);
    return options;
}

template <std::size_t N>
const Member* find(Integer number, const Member (&members)[N])
{
    for (const Member& m : members)
        if (number != 0 && m.number == number) return &m;
    return nullptr;
}

}  // namespace

template <>
const Member* member_with<Xel_Optim_Options>(Integer number)
{
    return find(number, optim_members);
}
template <>
const Member* member_with<Xel_IP_Options>(Integer number)
{
    return find(number, ip_members);
}

// Every call of a solver needs one, and small problems take some microseconds.
void initialise(Xel_Optim_Options& options)
{
    static const auto fresh = fresh_record<Xel_Optim_Options>(optim_members);
    // Pointers that the record held are overwritten, not freed.
    options = fresh;
}
void initialise(Xel_IP_Options& options)
{
    static const auto fresh = fresh_record<Xel_IP_Options>(ip_members);
    options = fresh;
}

double Settings::operator[](const Member& m) const
{
    const void* const place = at(m);
    switch (m.kind) {
        case Member::integer:
        case Member::choice:
            return *static_cast<const Integer*>(place);
        case Member::real:
            return *static_cast<const double*>(place);
        case Member::truth:
            return *static_cast<const Boolean*>(place);
        case Member::text:
            return *static_cast<const char*>(place) != '\0';
        case Member::pointer:
            break;
    }
    // Compared byte by byte, because the description doesn't tell what type the pointer has.
    static constexpr unsigned char nothing[sizeof(void*)] = {};
    return std::memcmp(place, nothing, sizeof nothing) != 0;
}

bool Settings::has(const Member& m) const
{
    const double value = (*this)[m];
    // A truth member whose unset value isn't unset_truth always counts as set, even while it holds
    // its default.
    return m.kind == Member::truth ? m.unset != unset_truth || value != unset_truth : value != m.unset;
}

const char* Settings::text(const Member& m) const { return static_cast<const char*>(at(m)); }

void Settings::set(const Member& m, double value) const
{
    void* const place = at(m);
    switch (m.kind) {
        // A double beyond the Integer range has no defined conversion, so 3e9 is stored as
        // INT32_MAX.
        case Member::integer:
        case Member::choice:
            *static_cast<Integer*>(place) = value < INT32_MAX ? static_cast<Integer>(value) : INT32_MAX;
            break;
        case Member::real:
            *static_cast<double*>(place) = value;
            break;
        case Member::truth:
            *static_cast<Boolean*>(place) = static_cast<Boolean>(value);
            break;
        case Member::text:
        case Member::pointer:
            // The number is ignored: whatever it is, these members become empty.
            std::memset(place, 0, m.size);
            break;
    }
}

void Settings::set(const Member& m, const char* text) const
{
    // One character less than the size leaves room for the terminating null.
    x04caz(static_cast<char*>(at(m)), text, static_cast<Integer>(m.size - 1));
}

// Of a pointer only the address is copied, so both records then share the array. They must be of
// the same type, as one offset serves both.
void Settings::copy(const Member& m, const Settings& from) const { std::memcpy(at(m), from.at(m), m.size); }

}  // namespace xel::optim
