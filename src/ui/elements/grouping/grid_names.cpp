/*
 * Lets the user tick named grids or date lines in a list that can be edited in the same dialog,
 * and turns the ticks back into a comma list. The dialog adds a check column to whatever kind of
 * element it is given and remembers the ticked elements themselves, not their names. Date lines
 * are edited in the chart through a nested context. Grids are edited in a copy of the section,
 * which goes back to the caller's section on confirmation.
 */
#include "ui/elements/grouping/grid_names.h"

#include <algorithm>

#include "app/base/texts/comma_list.h"
#include "app/scales/section.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/grouping/texts.h"
#include "ui/elements/scales/date_lines.h"
#include "ui/elements/scales/section_lists.h"

namespace ui {
namespace {

using app::GridAndLineType;
using app::RyAttribute;
using app::RySection;

// A list with a column of check boxes.
class GridNamesDialog final : public KlBADialog {
 public:
  using MakeList = std::function<std::unique_ptr<RyEditorHelper>(ElementKind)>;

  // The base class reads caption and type before withChecks() moves the kind away. pane_ refers to
  // the list, so list_ has to be declared before it.
  GridNamesDialog(EditContext& context, ElementKind kind, const MakeList& makeList,
                  const Text& names)
      : KlBADialog(context.dialog, context.textOf(kind.caption, kind.type), DialogId::elements,
                   {.help = true}),
        editing_(context),
        list_(makeList(withChecks(std::move(kind)))),
        pane_(*list_) {
    // A name without a matching element is dropped. former_ is built from the result, not from the
    // given text, so neither this nor another order counts as a change: with rows A, B, C and the
    // names C, A, an untouched dialog leaves the text as it is.
    for (const Text& name : app::KlBATool::splitList(names)) {
      auto* const element = static_cast<RyAttribute*>(
          list_->list()->getElementList().getObjectByName(app::trimLeft(name), app::Match::exact));
      if (element) checked_.emplace_back(element);
    }
    former_ = checkedNames();
  }

  // What has been checked, in the order of the list. False when that has not changed.
  bool takeNames(Text& names) const {
    if (checkedNames() == former_) return false;
    names = checkedNames();
    return true;
  }

 private:
  // Reads the rows as they are now, so a renamed element appears under its new name and one taken
  // out of the list drops out.
  Text checkedNames() const {
    std::vector<Text> all;
    for (int row = 0; row < list_->size(); ++row) {
      if (isChecked(*list_->getElement(row))) all.push_back(list_->getElement(row)->getName());
    }
    return app::KlBATool::joinList(all);
  }

  ElementKind withChecks(ElementKind kind) {
    // The capture copies the kind's own columns before the assignment replaces them. The check
    // column goes in front of them.
    kind.columns = [this, own = kind.columns](RyEditorHelper& list) {
      const auto isOn = [this](RyAttribute& element) -> Value<bool> {
        return {[&] { return isChecked(element); }, [&](bool on) { check(element, on); }};
      };
      std::vector<BoundColumn> all =
          boundTo<RyAttribute>(list, {Column<RyAttribute>::check(u"Selected", isOn)});
      for (BoundColumn& column : own(list)) all.push_back(std::move(column));
      return all;
    };
    return kind;
  }
  bool isChecked(const RyAttribute& element) const {
    return std::ranges::any_of(checked_, [&](const auto& one) { return one.get() == &element; });
  }
  void check(RyAttribute& element, bool on) {
    // Erasing first keeps an element from being held twice when it is checked again.
    std::erase_if(checked_, [&](const auto& one) { return one.get() == &element; });
    if (on) checked_.emplace_back(&element);
  }

  Layout content() override { return pane_.content().grow(); }
  bool commit() override {
    if (list_->handler() && list_->commit()) editing_.noteCommitted();
    return true;
  }

  EditContext& editing_;
  std::unique_ptr<RyEditorHelper> list_;
  ElementPane pane_;
  std::vector<app::Watched<RyAttribute>> checked_;
  Text former_;
};

bool chooseDateLines(EditContext& outer, Text& names) {
  EditContext context(outer.dialog, outer.chart, &outer);
  const auto listOf = [&](ElementKind kind) {
    return std::make_unique<RyEditorHelper>(context, std::move(kind));
  };
  GridNamesDialog dialog(context, dateLines(), listOf, names);
  const bool isConfirmed = dialog.doModalWithFont();
  // Passed on even after a cancel, because date lines may have been committed before it.
  if (context.hasCommitted()) outer.noteCommitted();
  return isConfirmed && dialog.takeNames(names);
}

}  // namespace

bool chooseGridNames(EditContext& context, RySection& grids, GridAndLineType type, Text& names) {
  if (type == GridAndLineType::dateLine) return chooseDateLines(context, names);
  const auto kind = static_cast<vocabulary::GridKind>(type);
  // Edits go to the copy, so a cancel leaves the caller's grids alone.
  RySection copy(grids);
  const EditContext::EditedCopy editing(context, grids, copy);
  const auto listOf = [&](ElementKind ofRows) {
    return std::make_unique<RyEditorHelper>(
        context, std::move(ofRows), [&] { return &copy; },
        [&](RyAttribute&) -> app::RyHandler& { return *copy.getGridHandler(kind); });
  };
  GridNamesDialog dialog(
      context,
      type == GridAndLineType::calendarGrid ? calendarGridsOfRows() : dateLineGridsOfRows(), listOf,
      names);
  if (!dialog.doModalWithFont()) return false;
  // The grids are copied back before the names are compared: the result can be false although
  // grids have changed.
  context.origins.copyElements(*grids.getGridHandler(kind), *copy.getGridHandler(kind));
  return dialog.takeNames(names);
}

}  // namespace ui
