#include "ui/gallery/random_program.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "app/base/message_boxes.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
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
  const auto own = std::ranges::find(added_, type, &Added::type);
  const int dice = below(6);
  if (dice == 0) return change(*all.begin());
  if (dice < 3 || own == added_.end()) {
    const std::string name = newName();
    change(all.Add(name));
    added_.push_back({type, name, find(type, name)});
    return;
  }
  const std::string former = own->name;
  if (dice == 3) {
    if (all.Remove(former)) added_.erase(own);
  } else {
    const std::string name = newName();
    const auto isMeant = [&](const auto& one) { return one.Name() == former; };
    std::ranges::find_if(all, isMeant)->SetName(name);
    own->name = name;
  }
  formerNames_.emplace_back(type, former);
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

void RandomProgram::checkFormerNames() {
  app::RyMultiProject& project = detail::DnSessionContent::of(chart_)->control().project();
  for (const auto& [type, name] : formerNames_) {
    app::KlBAElementUsageCheckAndBreakDescriptor usage;
    usage.elementType = type;
    usage.name = platform::fromUtf8(name);
    app::handleRefElementUsage(project, usage);
    EXPECT_FALSE(usage.hit) << "something names " << name << ", which has gone";
  }
}

}  // namespace gallery
