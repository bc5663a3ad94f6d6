#pragma once

#include <optional>
#include <vector>

#include "app/base/texts/number_format.h"
#include "app/data/field_value.h"
#include "ui/controls/dialog/spin.h"

namespace app {
class RyMultiProject;
}

// How the record editor shows the value of a field, and what it makes of a typed text.
namespace ui {

enum class FieldKind { text, integer, decimal, floatingPoint, date, linkType, calendar };

struct RecordField {
  int id;
  int position;  // in its table
  Text name;
  FieldKind kind;
  bool isEditable;
  Text dateFormat;  // as the data has them
};

class FieldTexts {
 public:
  explicit FieldTexts(const app::RyMultiProject& project) : project_(project) {}

  Text show(FieldKind kind, const app::FieldValue& value) const;
  // Nothing for a text that the field can't hold. A date comes in kDefaultDateFormat. A number
  // is read as the cells show it, and keeps the unit that stands before the present one, as in
  // "EUR 12,50".
  std::optional<app::FieldValue> parse(FieldKind kind, TextView typed,
                                       const app::FieldValue& present) const;

  // That of a date field with this value, which shows its time of day too.
  Text dateFormat(const app::FieldValue& value) const;
  std::vector<Text> choices(FieldKind kind) const;  // none where there is no list
  KlBASpinControlInfo spinOf(FieldKind kind) const;

 private:
  app::NumberFormat numberFormat() const;

  const app::RyMultiProject& project_;
};

}  // namespace ui
