// Option letters, which count in either case.
#pragma once

namespace xel {

constexpr char upper_case(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
constexpr bool same_letter(char a, char b) { return upper_case(a) == upper_case(b); }
// Whether an option is the given letter. Of a longer option the first letter counts.
constexpr bool is_letter(const char* option, char capital) { return upper_case(*option) == capital; }

}  // namespace xel
