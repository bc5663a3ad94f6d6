#include "ui/gallery/random_program.h"

#include <gtest/gtest.h>

#include "app/base/message_boxes.h"
#include "app/model/chart/bar_chart.h"
#include "control/base/binding.h"
#include "control/gantt/session.h"
#include "support/control/plans.h"
#include "ui/elements/base/edit_context.h"

namespace gallery {

using namespace gantt;
using app::ElementType;
using support::march;

app::RyAttribute* RandomProgram::find(ElementType type, const std::string& name) const {
  app::RyBarChart& chart = detail::DnSessionContent::of(chart_)->control().chart();
  return static_cast<app::RyAttribute*>(
      ui::handlerOf(chart, type)
          ->getElementList()
          .getObjectByName(platform::fromUtf8(name), app::Match::exact));
}

void RandomProgram::writeRecord() {
  const std::string id = std::to_string(4 + below(8));  // the first ones may be edited
  switch (below(3)) {
    case 0:
      chart_.InsertNodeRecord({id, "Task " + id, march(below(30)), march(30 + below(30))});
      return chart_.EndLoading();
    case 1:
      chart_.NodeByID(id).SetDataField(1, "Changed");
      chart_.NodeByID(id).Update();
      return;
    default:
      chart_.DeleteNodeRecord({id});
  }
}

template <class Collection>
void RandomProgram::writeElement(const Collection& all, ElementType type, const auto& change) {
  if (below(3) > 0) {
    const std::string name = "Of the program " + std::to_string(++number_);
    change(all.Add(name));
    added_.push_back({type, name, find(type, name)});
  } else if (below(2) == 0) {
    change(*all.begin());
  } else if (!added_.empty() && added_.back().type == type) {
    if (all.Remove(added_.back().name)) added_.pop_back();
  }
}

void RandomProgram::write() {
  const app::MessageBoxScope noBoxes({});
  try {
    switch (below(5)) {
      case 0:
        return writeRecord();
      case 1:
        return writeElement(chart_.CalendarCollection(), ElementType::calendar,
                            [this](const YcCalendar& calendar) {
                              const int day = below(60);
                              calendar.AddNonWorkInterval(march(day), march(day + 1));
                            });
      case 2:
        return writeElement(
            chart_.FilterCollection(), ElementType::filter,
            [this](const YcFilter& filter) { filter.SetStringsCaseSensitive(below(2) == 0); });
      case 3:
        return writeElement(chart_.LayerCollection(), ElementType::layer,
                            [this](const YcLayer& layer) { layer.SetHeight(100 + below(400)); });
      default:
        return writeElement(chart_.MapCollection(), ElementType::map, [this](const YcMap& map) {
          map.CreateEntry().SetDataFieldValue("Entry " + std::to_string(below(100)));
        });
    }
  } catch (const std::exception&) {  // such as for an element that somebody uses
  }
}

void RandomProgram::check() {
  std::erase_if(added_, [this](const Added& one) {
    if (one.element.get()) return false;
    EXPECT_TRUE(find(one.type, one.name)) << one.name << " has gone";
    return true;
  });
}

}  // namespace gallery
