/*
 * Takes one line at a time from a file and keeps it twice: as it stands, for echo and messages,
 * and as columns padded with blanks, which the tests look at. Every successful read replaces both
 * copies, so the answers hold only for the line read last.
 */
#include "optim/sparse_qp/mps_card.hpp"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "frame/text.hpp"

namespace xel::optim {
namespace {

// The locale has no say in what a file means.
bool is_letter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_one_of(std::string_view characters, char c) { return characters.find(c) != characters.npos; }
bool may_be_in_name(char c) { return is_letter(c) || is_digit(c) || is_one_of(" -+*:$.&,/", c); }

}  // namespace

bool MpsCard::read(std::FILE* file)
{
    std::size_t length = 0;
    int c;
    // Goes on to the end of a line that is too long, or its rest would come back as the next line.
    // A zero character would end the stored string early, hence the '?'.
    while ((c = getc_unlocked(file)) != EOF && c != '\n')
        if (length < sizeof line - 1) line[length++] = c == '\0' ? '?' : static_cast<char>(c);
    if (c == EOF && length == 0) return false;
    line[length] = '\0';
    ++number;

    // Index 14 is column 15 and index 39 is column 40. On a shorter line std::min leads to the
    // closing zero, which is no '$'.
    const std::size_t end = line[std::min<std::size_t>(14, length)] == '$' ? 14
                          : line[std::min<std::size_t>(39, length)] == '$' ? 39
                                                                           : length;
    cut_ = end < length;
    std::fill_n(text_, sizeof text_, ' ');
    for (std::size_t i = 0; i < std::min(end, sizeof text_); ++i)
        text_[i] = is_one_of("\t\r\v\f", line[i]) ? ' ' : line[i];
    return true;
}

bool MpsCard::is_blank(int from, int to) const
{
    return std::all_of(text_ + from - 1, text_ + to, [](char c) { return c == ' '; });
}

std::string_view MpsCard::keyword() const
{
    return {text_, static_cast<std::size_t>(std::find_if_not(text_, text_ + last, is_letter) - text_)};
}

bool MpsCard::has_name(int from) const
{
    const char* const name = text_ + from - 1;
    return *name != ' ' && std::all_of(name, name + 8, may_be_in_name);
}

bool MpsCard::has_type() const { return !is_blank(2, 3) && may_be_in_name(text_[1]) && may_be_in_name(text_[2]); }

bool MpsCard::has_number(int from, double& value) const
{
    char number[13];
    std::copy_n(text_ + from - 1, 12, number);
    number[12] = '\0';
    // Keeps out what strtod would also accept, such as "0x1F", "inf" and "nan". "1 2" passes here
    // but fails below, since strtod stops behind the 1.
    if (!std::all_of(number, number + 12, [](char c) { return is_digit(c) || is_one_of(" +-.eE", c); })) return false;
    const PlainNumbers plain;
    char* end;
    value = std::strtod(number, &end);
    return end != number && std::all_of(end, number + 12, [](char c) { return c == ' '; }) && std::isfinite(value);
}

}  // namespace xel::optim
