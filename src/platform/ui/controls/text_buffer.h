#pragma once

#include <cstddef>

#include "platform/ui/controls/input.h"

namespace controls {

// A text with a caret and a selection. Neither ever lies within a surrogate pair.
class TextBuffer {
 public:
  std::size_t longest = 32767;  // in code units; it limits what is put in, not what is set

  const Text& text() const { return text_; }
  void setText(TextView text);  // with the caret at its end

  std::size_t caret() const { return caret_; }
  std::size_t selectionStart() const { return std::min(caret_, anchor_); }
  std::size_t selectionEnd() const { return std::max(caret_, anchor_); }
  bool hasSelection() const { return caret_ != anchor_; }
  Text selected() const {
    return text_.substr(selectionStart(), selectionEnd() - selectionStart());
  }

  void moveCaret(std::size_t to, bool selects = false);
  void select(std::size_t from, std::size_t to);
  void selectAll() { select(0, text_.size()); }
  // As much of it as fits. False when the text stays as it is.
  bool replaceSelection(TextView with);

  // Places beside a place; at the ends they stay.
  std::size_t before(std::size_t place) const;
  std::size_t after(std::size_t place) const;
  std::size_t wordBefore(std::size_t place) const;
  std::size_t wordAfter(std::size_t place) const;
  std::size_t lineStart(std::size_t place) const;
  std::size_t lineEnd(std::size_t place) const;

 private:
  Text text_;
  std::size_t caret_ = 0;
  std::size_t anchor_ = 0;
};

}  // namespace controls
