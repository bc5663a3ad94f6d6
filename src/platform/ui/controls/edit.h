#pragma once

#include "platform/graphics/text/caret_places.h"
#include "platform/ui/controls/layout.h"
#include "platform/ui/controls/text_buffer.h"

namespace controls {

struct EditOptions {
  int characters = 20;  // for which it has room
  int lines = 1;        // with more, Enter begins a new one
  std::size_t longest = 32767;
  bool readOnly = false;
  Align align = Align::near;
};

// A field to type in. What is typed is written when the field is left, or stored.
class Edit : public Control {
 public:
  explicit Edit(TypedValue value = {},
                EditOptions options = {});  // without a value it keeps its text

  std::function<void()> onTyping;  // after each change of the text by the user

  const Text& text() const { return buffer_.text(); }
  void setText(TextView text);  // what was typed is dropped
  TextBuffer& buffer() { return buffer_; }
  const TextBuffer& buffer() const { return buffer_; }
  bool isTouched() const override { return touched_; }
  // Where the next letter goes, on the desktop.
  Rect caretOnDesktop() const;

  bool isReadOnly() const { return options_.readOnly; }
  Size naturalSize() const override;
  bool takesFocus() const override { return true; }
  Refusal store() override;
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;

 protected:
  virtual int buttonWidth() const { return 0; }  // of buttons behind the text
  Rect buttonArea() const;
  void refresh() override;
  void paint(Graphics& graphics) override;
  void focusChanged(bool has) override;
  void press(const Input& input) override;
  void doubleClick(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input&) override { selecting_ = false; }
  void cancelPress() override { selecting_ = false; }
  const char* cursorAt(Point point) const override;
  Text shownValue() const override { return text(); }

 private:
  void replaceSelection(TextView with);
  bool useClipboard(Key key);
  std::optional<std::size_t> placeAfterKey(const Input& input) const;

  struct Line {
    std::size_t start;
    std::size_t end;
    int left;  // from the corner of the contents
    platform::CaretPlaces letters;
  };

  int lineHeight() const;
  Rect textArea() const;
  int contentWidth() const;  // at least that of the text area
  Line lineFrom(std::size_t start) const;
  Point offsetOf(std::size_t place) const;  // from the corner of the contents
  std::size_t placeAt(Point offset) const;
  Point contentCorner() const;
  Rect caretArea() const;
  void scrollToCaret();

  TypedValue value_;
  EditOptions options_;
  TextBuffer buffer_;
  Point scrolled_;
  bool touched_ = false;
  bool refused_ = false;
  bool selecting_ = false;
};

Layout edit(TypedValue value, EditOptions options = {});
inline Layout edit(Value<Text> value, EditOptions options = {}) {
  return edit(anyText(std::move(value)), options);
}

}  // namespace controls
