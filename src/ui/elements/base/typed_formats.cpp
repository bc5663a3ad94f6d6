/*
 * Checks typed date formats: each reader gets an optional reason against the text, and one helper
 * turns it into cell content or a message.
 */
#include "ui/elements/base/typed_formats.h"

#include "app/base/dates/date_format.h"
#include "app/base/texts/resource_text.h"
#include "app/data/field_dates.h"

namespace ui {
namespace {

std::variant<CellContent, Text> acceptUnless(const std::optional<Text>& reason, const Text& typed) {
  constexpr int kInvalidDateFormat = 18311;
  if (reason) return app::formatText(kInvalidDateFormat, {typed, *reason});
  // Wrapped explicitly, since a bare Text would become the variant's second alternative, which is
  // the refusal.
  return CellContent(typed);
}

}  // namespace

std::variant<CellContent, Text> readShownDateFormat(const Text& typed) {
  using enum app::KlBATool::KlBACheckDateFormatEnum;
  return acceptUnless(app::KlBATool::explainDateFormat(typed, anyPart), typed);
}

std::variant<CellContent, Text> readStoredDateFormat(const Text& typed) {
  return acceptUnless(app::explainFormatOfField(typed), typed);
}

}  // namespace ui
