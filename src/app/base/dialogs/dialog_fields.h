#pragma once

#include <functional>
#include <optional>

#include "app/base/texts/text.h"

// What the code behind dialogs needs to know of their controls.
namespace app {

class KlBADDXErrorHandler;

class EditField {
 public:
  virtual ~EditField() = default;
  virtual Text getText() const = 0;
  virtual void setText(TextView text) = 0;
  virtual bool isEnabled() const { return true; }
};

// A spin button beside an edit field.
class SpinField {
 public:
  virtual ~SpinField() = default;
  // Checks a typed number, with or without a unit, against the range of the spin button, and moves
  // the button there. May write the text more neatly. A refused text is explained by the reporter.
  virtual bool setSpinPosViaFormattedText(Text& text, KlBADDXErrorHandler* reporter) = 0;
};

// A list to choose from.
class ChoiceField {
 public:
  virtual ~ChoiceField() = default;
  virtual int getCount() const = 0;
  virtual Text getEntry(int index) const = 0;
  virtual int getSelected() const = 0;  // −1: none
};

// A list with a box before each entry: 0 empty, 1 checked, 2 neither.
class CheckListField : public ChoiceField {
 public:
  virtual int getCheck(int index) const = 0;
  virtual void setCheck(int index, int check) = 0;
};

// What a dialog for choosing a file is to show.
struct FileQuestion {
  Text title;
  Text filter;
  Text defaultExtension;
  Text initialPath;
};

namespace KlBATool {

// The entry that equals the text, case included; −1 without one.
int findComboStringExact(const ChoiceField& field, TextView text);
Text getComboSelectedText(const ChoiceField& field);

// Lets the user choose a file; nothing comes back when the dialog is cancelled. True when the path
// differs from the initial one, which the field then shows.
bool browseForFile(int filterId, TextView defaultExtension, int titleId, TextView initialPath,
                   Text& path, EditField* field,
                   const std::function<std::optional<Text>(const FileQuestion&)>& ask);

// The text, shortened and with "..." behind it when it is wider than `width` less the margin.
Text abbreviateToWidth(TextView text, int width, int margin,
                       const std::function<int(TextView)>& widthOf);

}  // namespace KlBATool

}  // namespace app
