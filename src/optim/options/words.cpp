/*
 * Splits an option file into words, dropping comments and treating "=" like white space. next()
 * builds a word from characters that peek() and take() deliver; the two share one character of
 * lookahead, and take() counts the lines. A comment also ends the word before it, and
 * comment_follows_ carries that over to the next call.
 */
#include "optim/options/words.hpp"

#include <algorithm>

namespace xel::optim {

namespace {

char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

bool separates(int c)
{
    return c != EOF && c != '\0' &&
           std::string_view(" \t\n\v\f\r=").find(static_cast<char>(c)) != std::string_view::npos;
}

}  // namespace

bool same_word(std::string_view a, std::string_view b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}

int Words::peek()
{
    if (ahead_ == no_character) ahead_ = std::getc(file_);
    return ahead_;
}

// A line counts from its first character on, so that the end of the file belongs to the last one.
int Words::take()
{
    const int c = peek();
    ahead_ = no_character;
    if (c != EOF && line_ended_) ++line_;
    if (c != EOF) line_ended_ = c == '\n';
    return c;
}

void Words::finish_line()
{
    for (int c = take(); c != EOF && c != '\n'; c = take()) {
    }
}

// Behind "/*". Counts the depth of comments, so that no file can exhaust the stack.
bool Words::skip_comment()
{
    comment_ = line_;
    for (long long depth = 1; depth > 0;) {
        const int c = take();
        if (c == EOF) return false;
        if (c == '*' && peek() == '/') take(), --depth;
        else if (c == '/' && peek() == '*') take(), ++depth;
    }
    comment_ = 0;
    return true;
}

bool Words::next()
{
    std::size_t length = 0;
    too_long_ = false;
    while (true) {
        if (comment_follows_) {
            if (length > 0) break;
            comment_follows_ = false;
            if (!skip_comment()) return false;
        }
        const int c = peek();
        if (length > 0 && (c == EOF || separates(c))) break;
        if (c == EOF) return false;
        take();
        if (separates(c)) continue;
        comment_follows_ = c == '/' && peek() == '*';
        if (comment_follows_) take();
        else if (length < longest) text_[length++] = static_cast<char>(c);
        else too_long_ = true;
    }
    // An overlong word has been read to its end, so the next call begins at the next word.
    text_[length] = '\0';
    return true;
}

}  // namespace xel::optim
