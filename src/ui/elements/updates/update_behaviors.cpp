#include "ui/elements/updates/update_behaviors.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/resource_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "ui/elements/base/editor_helper.h"

namespace ui {
namespace {

using app::ElementType;
using app::UpdateContext;
using app::UpdateTrigger;

enum Texts {
  kContexts = 10021,
  kTriggers = 10651,
  kEditCaption = 14630,
  kApplyToAll = 14646,
};

const app::RyUpdateBehavior& asBehavior(const app::RyAttribute& element) {
  return static_cast<const app::RyUpdateBehavior&>(element);
}

app::RyUpdateBehaviorHandler& behaviorsOf(const app::RyBarChart& chart) {
  return chart.getProject().getUpdateBehaviorHandler();
}

}  // namespace

RyUpdateBehaviorModify::RyUpdateBehaviorModify(EditContext& context,
                                               app::RyUpdateBehavior& behavior)
    : KlBADialog(context.dialog,
                 context.textOf(kEditCaption, ElementType::updateBehavior, {behavior.getName()}),
                 DialogId::editUpdateBehavior, {.help = true}),
      behavior_(behavior),
      grid_(context, [this] { return static_cast<int>(rows_.size()); }),
      applyToAllTip_(context.textOf(kApplyToAll, ElementType::updateContext)) {
  app::KlBAListItemObList contexts;
  app::KlBAObListReader::readFromResource(contexts, kContexts);
  for (const auto& context : contexts) {
    const int id = app::toInt(context->getIDString());
    rows_.push_back({context->getName(), UpdateContext{id}, id % 100 == 0});
  }
}

app::UpdateTiming RyUpdateBehaviorModify::timingOf(const Row& row) const {
  return behavior_.getTriggerAndDelay(row.context);
}

void RyUpdateBehaviorModify::setTiming(const Row& row, const app::UpdateTiming& timing) const {
  if (behavior_.setTrigger(row.context, timing.trigger)) {
    behavior_.setDelay(row.context, timing.delay);
  } else {
    behavior_.addEntry(app::toText(static_cast<int>(row.context)),
                       Text(app::RyUpdateBehavior::getTriggerName(timing.trigger)) + u',' +
                           app::toText(timing.delay));
  }
}

Columns<RyUpdateBehaviorModify::Row> RyUpdateBehaviorModify::columns() const {
  using In = Column<Row>;
  const auto timing = [this](auto member) {
    return [=, this](Row& row) {
      return Value<std::decay_t<decltype(app::UpdateTiming().*member)>>{
          [&row, member, this] { return timingOf(row).*member; },
          [&row, member, this](const auto& to) {
            app::UpdateTiming changed = timingOf(row);
            changed.*member = to;
            setTiming(row, changed);
          }};
    };
  };
  const auto trigger = [timing](Row& row) -> Value<Text> {
    const auto own = timing(&app::UpdateTiming::trigger)(row);
    return {[own] { return Text(app::RyUpdateBehavior::getTriggerName(own.get())); },
            [own](const Text& name) { own.set(app::RyUpdateBehavior::getTriggerCode(name)); }};
  };
  const auto isModifiable = [this](Row&) { return behavior_.isModifiable(); };
  const auto isContext = [](Row& row) { return !row.isHeading; };
  return {
      In::shown(u"Name", [](Row& row) { return row.name; }).width(300),
      In::choice(u"Update mode", trigger, textChoices(kTriggers))
          .width(200)
          .editableIf(isModifiable)
          .existsIf(isContext),
      In::spin(u"Delay time", timing(&app::UpdateTiming::delay),
               {.format = u"%d ms", .maximum = 2000})
          .enabledIf([this](Row& row) { return timingOf(row).trigger == UpdateTrigger::onPause; })
          .editableIf(isModifiable)
          .existsIf(isContext),
  };
}

Layout RyUpdateBehaviorModify::content() {
  grid_.look.rows = 16;
  grid_.setColumns(bound<Row>(columns(), [this](int row) { return &rows_[row]; }));
  return column(place(grid_).grow(), toolbar(grid_.applyToAllButton(applyToAllTip_)));
}

ElementKind updateBehaviors() {
  return {
      .type = ElementType::updateBehavior,
      .isFixed =
          [](const app::RyAttribute& element) { return !asBehavior(element).isModifiable(); },
      .edit =
          [](RyEditorHelper& list, app::RyAttribute& copy) {
            return RyUpdateBehaviorModify(list.context(), static_cast<app::RyUpdateBehavior&>(copy))
                .doModalWithFont();
          },
      .marks = {{.read = [](app::RyBarChart& chart) { return behaviorsOf(chart).getCurrentName(); },
                 .write = [](app::RyBarChart& chart, app::KlBAIniFile&,
                             TextView name) { behaviorsOf(chart).setCurrentName(name); }}},
  };
}

}  // namespace ui
