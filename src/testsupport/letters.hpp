// Option letters, which count in either case.
#pragma once

namespace xel::testsupport {

constexpr char upper_case(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
constexpr bool same_letter(char a, char b) { return upper_case(a) == upper_case(b); }

}  // namespace xel::testsupport
