/*
 * Describes maps as an element kind with a column for their type, and opens the entries of a map
 * in RyMapModify.
 */
#include "ui/elements/maps/maps.h"

#include "ui/elements/base/usual_columns.h"
#include "ui/elements/maps/map_entries.h"

namespace ui {
namespace {

using Map = app::RyMapStringToString;

constexpr int kMapTypes = 10591;

Map& asMap(app::RyAttribute& element) { return static_cast<Map&>(element); }

Columns<Map> mapColumns(RyEditorHelper& list) {
  // Values are written for one type and mean nothing in another, so a change of type empties the
  // map. An empty map has nothing to lose.
  return {typeColumn(
      list, numberChoices(kMapTypes),
      {.losesSettings = [](app::RyAttribute& map) { return !asMap(map).entries().empty(); },
       .afterwards = [](app::RyAttribute& map) { asMap(map).removeAll(); }})};
}

}  // namespace

ElementKind maps() {
  return {
      .type = app::ElementType::map,
      .columns = columnsOf<Map>(mapColumns),
      .edit =
          [](RyEditorHelper& list, app::RyAttribute& copy) {
            return RyMapModify(list.context(), asMap(copy)).doModalWithFont();
          },
  };
}

}  // namespace ui
