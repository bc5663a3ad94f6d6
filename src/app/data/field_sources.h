#pragma once

#include <algorithm>
#include <optional>

#include "app/base/texts/text.h"
#include "vocabulary/field.h"

namespace app {

// In place of a data field, this shows the title of the row's group.
inline constexpr TextView kGroupTitleSource = u"<GROUP_TITLE>";

// What a text can show in place of a data field.
struct FieldSource {
  TextView name;             // in a configuration
  TextView shown;            // in a list of data fields
  std::optional<int> entry;  // the engine's; without one, the application finds the field
};

inline constexpr FieldSource kFieldSources[] = {
    {u"YC_USE_ROW_NUMBER", u"<Row number>", vocabulary::PseudoField::rowNumber},
    {kGroupTitleSource, u"<Group title>", std::nullopt},
    {u"YC_USE_DATE", u"<Date>", vocabulary::PseudoField::startDate},
    {u"YC_USE_COLUMN_NUMBER", u"<Column number>", vocabulary::PseudoField::columnNumber},
    {u"YC_USE_FIRST_DATE", u"<First date>", vocabulary::PseudoField::date},
    {u"YC_USE_SECOND_DATE", u"<Second date>", vocabulary::PseudoField::endDate},
};

// The source of that name, text or entry; null if there is none.
template <class Value>
constexpr const FieldSource* findFieldSource(const Value& value, auto FieldSource::*member) {
  const auto* const found = std::ranges::find(kFieldSources, value, member);
  return found == std::end(kFieldSources) ? nullptr : found;
}
constexpr const FieldSource* findFieldSource(TextView name) {
  return findFieldSource(name, &FieldSource::name);
}

}  // namespace app
