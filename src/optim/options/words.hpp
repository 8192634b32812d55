// The words of an option file, without its comments.
#pragma once

#include <cstdio>
#include <string_view>

#include "xel/types.h"

namespace xel::optim {

// Equal but for the case of letters, whatever the locale.
bool same_word(std::string_view a, std::string_view b);

class Words {
public:
    static constexpr std::size_t longest = 79;

    explicit Words(std::FILE* file) : file_(file) {}

    // Goes to the next word; false at the end of the file.
    bool next();

    void finish_line();

    const char* text() const { return text_; }  // cut where it is too long
    bool is(std::string_view word) const { return !too_long_ && same_word(text_, word); }
    bool too_long() const { return too_long_; }
    Integer line() const { return line_; }             // where reading stands
    Integer open_comment() const { return comment_; }  // the line of a comment that never ends, or 0

private:
    int peek();
    int take();
    bool skip_comment();

    std::FILE* file_;
    int ahead_ = no_character;
    bool line_ended_ = true;
    Integer line_ = 0, comment_ = 0;
    bool comment_follows_ = false;  // its "/*" is taken already
    bool too_long_ = false;
    char text_[longest + 1] = "";

    static constexpr int no_character = -2;
};

}  // namespace xel::optim
