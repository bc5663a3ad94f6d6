/*
 * Describes the curves of a histogram to the element dialogs: their columns, how a new one starts
 * and what happens on removal. Curves refer to each other by name through three slots. The
 * reference columns therefore offer no choice that would close a circle, and removing a curve
 * clears the slots that name it once the user agrees. The source of the values is edited in a
 * dialog of its own, and the table shows a summary of it.
 */
#include "ui/elements/histograms/curves.h"

#include "app/base/texts/number_text.h"
#include "app/histograms/curve_handler.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/histograms/curve_source_dialog.h"
#include "ui/elements/histograms/texts.h"

namespace ui {
namespace {

using app::Determination;
using app::ElementType;
using app::RyCurve;

// All slots in which a curve names another. releaseUsers() relies on the list being complete: a
// slot left out would keep the name of a removed curve.
constexpr app::Slot kReferences[] = {RyCurve::kStackReferenceCurve, RyCurve::kFillReferenceCurve,
                                     RyCurve::kFillReference2Curve};

// The text for the source column. Dates and containers add the two date entries, a layer adds its
// name, and a source not listed here gives an empty cell.
Text sourceOf(RyCurve& curve) {
  const auto withDates = [&](TextView source) {
    return Text(source) + u" : " + app::toText(curve.getFirstDateDCEntry()) + u", " +
           app::toText(curve.getSecondDateDCEntry());
  };
  switch (curve.getCurveDeterminationType()) {
    case Determination::dates:
      return withDates(u"by Date");
    case Determination::layer:
      return Text(u"by Layer") + u" : " + curve.getString(RyCurve::kLayerName);
    case Determination::containers:
      return withDates(u"by DC");
    case Determination::setExtern:
      return Text(u"via API");
    case Determination::fields:
      return u"via Datafields";
    default:
      return {};
  }
}

// Offers no curve that would lead back to the one of the row.
Column<RyCurve> reference(RyEditorHelper& list, TextView heading, app::Slot slot) {
  const Choices<Text> others([&list] {
    std::vector<Choice<Text>> all;
    const app::KlBAListItemObList& curves = list.list()->getElementList();
    for (const auto& curve : list.context().offer(curves, list.getOwner())) {
      all.push_back({curve->getName(), curve->getName()});
    }
    return all;
  });
  // If B has A as its reference, B is not offered in the same column of A, since the chain would
  // return to A. A text that names no curve, such as the empty one for "<no>", is let through.
  const auto leadsNotBack = [&list, slot](RyCurve& curve, const CellContent& name) {
    const auto& curves = static_cast<app::RyCurveHandler&>(*list.list());
    const RyCurve* const other = curves.getCurveByName(std::get<Text>(name));
    return !other || !curves.isReferenceChain(*other, curve, slot);
  };
  const Choices<Text> choices = others.with(u"<no>", {});
  // The axis can stand in for a curve in the first fill reference, but not in the stack reference
  // or the second fill reference.
  const bool canBeAxis = slot == RyCurve::kFillReferenceCurve;
  return Column<RyCurve>::choice(
             heading, text(slot),
             canBeAxis ? choices.with(u"<Flatline>", Text(RyCurve::kAxis)) : choices)
      .offersIf(leadsNotBack)
      .width(110);
}

// A curve has several highlights, and the number picks the one whose pattern the column edits.
Column<RyCurve> fill(TextView heading, int highlight) {
  return Column<RyCurve>::pattern(
             heading, [highlight](RyCurve& curve) { return curve.getHighlight(highlight); })
      .width(80);
}

Columns<RyCurve> curveColumns(RyEditorHelper& list) {
  using In = Column<RyCurve>;
  EditContext& context = list.context();
  const auto filter = text(RyCurve::kFilterName, app::kAlways);
  return {
      typeColumn(list, numberChoices(kCurveTypes)),
      In::shown(u"Source", sourceOf)
          .button([&context](RyCurve& curve) {
            return RyCurveSourceModify(context, curve).doModalWithFont();
          })
          .width(150),
      filterColumn<RyCurve>(context, filter, context.filterNames(app::TableKind::mainData))
          .enabledIf([](RyCurve& curve) {
            // The filter applies to the bars of a layer, so the cell is disabled for other
            // sources.
            return curve.getCurveDeterminationType() == Determination::layer;
          })
          .width(110),
      In::line(u"Line type", [](RyCurve& curve) { return curve.getHighlight(); }).width(80),
      reference(list, u"Stack Reference", RyCurve::kStackReferenceCurve),
      reference(list, u"Fill Reference", RyCurve::kFillReferenceCurve),
      fill(u"Pattern", RyCurve::kCurveHighlight),
      reference(list, u"Fill Reference2", RyCurve::kFillReference2Curve),
      fill(u"Pattern2", RyCurve::kAdditionalHighlight),
      In::choice(u"Overload results calendar", text(RyCurve::kOverloadResultsCalendarName),
                 context.names(ElementType::calendar).with(u"<not specified>", {}))
          .width(150),
      updateBehaviorColumn(list, RyCurve::kUpdateBehaviorName),
  };
}

// Collects the users first and clears their slots after the question, so a refusal changes
// nothing. A curve is entered once per slot: if B names A in two slots and C in one, there are
// three entries, the question mentions A and B, and agreeing clears all three. Without users
// nothing is asked.
bool releaseUsers(RyEditorHelper& list, int row) {
  const Text name = list.getElement(row)->getName();
  std::vector<std::pair<app::RyAttribute*, app::Slot>> users;
  for (int other = 0; other < list.size(); ++other) {
    for (const app::Slot slot : kReferences) {
      app::RyAttribute* const curve = list.getElement(other);
      if (other != row && curve->getString(slot) == name) users.emplace_back(curve, slot);
    }
  }
  if (!users.empty() && !list.context().ask(kRemoveUsed, ElementType::curve,
                                            {name, users.front().first->getName()})) {
    return false;
  }
  for (const auto& [curve, slot] : users) curve->setString(slot, {});
  return true;
}

}  // namespace

ElementKind curves() {
  // A new curve starts as a copy, so its points are cleared and just the settings are carried
  // over. renamesUsers matters because references are stored as names.
  return {.type = ElementType::curve,
          .columns = columnsOf<RyCurve>(curveColumns),
          .renamesUsers = true,
          .prepareNew = [](RyEditorHelper&,
                           app::RyAttribute& copy) { static_cast<RyCurve&>(copy).clearPoints(); },
          .mayRemove = releaseUsers};
}

}  // namespace ui
