#pragma once

#include <chrono>
#include <optional>

#include "app/data/field_reference.h"
#include "app/interaction/editing/shown_field.h"
#include "vocabulary/field.h"

namespace app {

// Edits the text of one field where the chart shows it. It knows which field is open, what that
// holds, and how a new text gets into the record or box. The typing is done elsewhere: in the
// browser, or in controls that lie over the field.
class RyInPlaceEditor {
 public:
  explicit RyInPlaceEditor(RyBarView& view) : view_(view) {}

  // Opens on a field unless the parameters, its format, its data field or the application forbid
  // that. A multi-state field steps to its next state instead. `pixel` is told to the application.
  void open(const ShownField& field, Point pixel);
  // For the keys. They mean the marked field, or without one the first that can be edited of what
  // was selected last. Where that is no date, F4 means the first one beside it.
  enum class Fields { any, datesOnly, texts };
  void openOnMarkedField(Fields which);
  std::optional<ShownField> findMarkedField(Fields which) const;
  // Whether there is one for the next letter. Nothing while nothing is marked, and in a chart that
  // is not for typing.
  std::optional<bool> takesLetters() const;
  // Goes on to the next field of the object that can be edited, round and round. Writes nothing.
  enum class Direction { next, previous };
  void changeEditField(Direction direction);
  void close();  // writes nothing, and forgets the message
  // Someone else may use the editor meanwhile.
  const std::optional<ShownField>& getField() const { return field_; }  // while it is open
  void resume(const ShownField& field) { begin(field); }
  // For who says that he has been typing there. Unlike `open` it marks nothing, and steps nothing.
  void reopen(const ShownField& field);

  bool isOpen() const;  // not once its object has gone, or may no longer be edited

  // What an input over the field needs; nothing while the editor is closed.
  struct Input {
    PixelArea rect;  // the visible part of the field
    Text text;
    DataFieldType dataType;
    std::optional<std::chrono::local_seconds> date;  // which the text shows
    HorizontalAlignment alignment;
    bool multiline;
  };
  std::optional<Input> getInput() const;
  // A date as formOfEditedDates has it. Empty while the editor is closed.
  Text getCurrentFieldText() const;

  // Checks, writes and reports the text like any change of a record; the editor stays open. The
  // text with which it was opened writes nothing. For who tells what he saw then, as `former`, what
  // somebody else has entered since stays. After false nothing has changed, and `getMessage` says
  // why.
  bool setCurrentFieldText(TextView text, const std::optional<Text>& former = {});
  const Text& getMessage() const { return message_; }  // also why a field has not stepped

 private:
  void begin(const ShownField& field);
  Text formOfDate() const;

  RyBarView& view_;
  std::optional<ShownField> field_;
  Text openText_;
  Text message_;
};

}  // namespace app
