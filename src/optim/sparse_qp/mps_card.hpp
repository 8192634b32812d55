// One line of a file in the MPS format, whose fields stand in fixed columns.
#pragma once

#include <cstddef>
#include <cstdio>
#include <cstring>
#include <string_view>

namespace xel::optim {

// A name fills a field of eight characters, its trailing blanks included.
struct MpsName {
    char text[9] = "";

    MpsName() = default;
    explicit MpsName(std::string_view name)
    {
        std::memset(text, ' ', 8);
        std::memcpy(text, name.data(), name.size() < 8 ? name.size() : 8);
        text[8] = '\0';
    }
    explicit operator bool() const { return text[0] != '\0'; }
    bool operator==(const MpsName& other) const { return std::strcmp(text, other.text) == 0; }
};

class MpsCard {
public:
    // Reads the next line; false when there is none. Of a long one the rest is skipped.
    bool read(std::FILE* file);

    std::ptrdiff_t number = 0;  // of the line, from 1
    char line[82] = "";         // as it stands in the file, without its end

    // Everything below sees columns 1 to 61 without what follows a $ at the start of field 3 or 5; white space is
    // blank. Columns are numbered from 1.
    bool is_comment() const { return line[0] == '*' || (cut_ && is_blank(1, last)); }
    bool is_blank(int from, int to) const;
    std::string_view columns(int from, int to) const
    {
        return {text_ + from - 1, static_cast<std::size_t>(to - from + 1)};
    }
    bool has(int from, std::string_view text) const { return columns(from, last).substr(0, text.size()) == text; }
    char operator[](int column) const { return text_[column - 1]; }
    std::string_view keyword() const;  // the letters that it begins with

    MpsName name(int from) const { return MpsName(columns(from, from + 7)); }
    // Names have no leading blank, and other characters than letters and digits only as far as files use them.
    bool has_name(int from) const;
    // Columns 2 and 3 hold something that could be a type.
    bool has_type() const;
    // A number with nothing but blanks around it.
    bool has_number(int from, double& value) const;
    // What stands in the last column goes on behind it, where nobody would read its end.
    bool runs_over() const { return text_[last - 1] != ' ' && text_[last] != ' '; }

    static constexpr int last = 61;

private:
    char text_[last + 1] = {};  // with the column behind
    bool cut_ = false;
};

}  // namespace xel::optim
