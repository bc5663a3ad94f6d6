/*
 * Edits a UTF-16 text by places counted in code units. Every change of the caret goes through
 * `moveCaret`, which pulls the place back to a whole character and, unless it selects, takes the
 * anchor along. The search methods only work out places and move nothing.
 */
#include "platform/ui/controls/text_buffer.h"

#include "platform/utf8.h"

namespace controls {
namespace {

constexpr TextView kBlanks = u" \t\n";

// The nearest place up to this one that splits no pair.
std::size_t wholeUpTo(TextView text, std::size_t place) {
  // Looking back from one further on finds the start of the character at `place`: within a pair at
  // 0 and 1, place 1 gives 0.
  return place < text.size() ? platform::previousCharacter(text, place + 1) : text.size();
}

}  // namespace

void TextBuffer::setText(TextView text) {
  text_ = text;
  moveCaret(text_.size());
}

void TextBuffer::moveCaret(std::size_t to, bool selects) {
  caret_ = wholeUpTo(text_, to);
  if (!selects) anchor_ = caret_;
}

void TextBuffer::select(std::size_t from, std::size_t to) {
  moveCaret(from);
  moveCaret(to, true);
}

bool TextBuffer::replaceSelection(TextView with) {
  const std::size_t start = selectionStart(), replaced = selectionEnd() - start;
  // The inner `min` keeps this from falling below zero where `setText` has put in more than
  // `longest`.
  const std::size_t room = longest - std::min(longest, text_.size() - replaced);
  with = with.substr(0, wholeUpTo(with, room));
  const bool changes = text_.compare(start, replaced, with) != 0;
  text_.replace(start, replaced, with);
  moveCaret(start + with.size());
  return changes;
}

std::size_t TextBuffer::before(std::size_t place) const {
  return platform::previousCharacter(text_, place);
}

std::size_t TextBuffer::after(std::size_t place) const {
  const std::size_t next = wholeUpTo(text_, place + 1);
  // One further on lay within a pair, so the step is two.
  return next > place ? next : wholeUpTo(text_, place + 2);
}

std::size_t TextBuffer::wordBefore(std::size_t place) const {
  const TextView front = TextView(text_).substr(0, place);
  // In "ab cd " from 6 the last blank is dropped first, and the word starts at 3. Where nothing is
  // found, `npos` plus one wraps to 0.
  return front.substr(0, front.find_last_not_of(kBlanks) + 1).find_last_of(kBlanks) + 1;
}

std::size_t TextBuffer::wordAfter(std::size_t place) const {
  // From within a word it skips the rest of it and the blanks behind; with no further word it
  // gives the end.
  return std::min(text_.find_first_not_of(kBlanks, text_.find_first_of(kBlanks, place)),
                  text_.size());
}

std::size_t TextBuffer::lineStart(std::size_t place) const {
  return TextView(text_).substr(0, place).rfind(u'\n') + 1;
}

std::size_t TextBuffer::lineEnd(std::size_t place) const {
  return std::min(text_.find(u'\n', place), text_.size());
}

}  // namespace controls
