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

constexpr app::Slot kReferences[] = {RyCurve::kStackReferenceCurve, RyCurve::kFillReferenceCurve,
                                     RyCurve::kFillReference2Curve};

Text sourceOf(RyCurve& curve) {
  const auto withDates = [&](int textId) {
    return Caption(textId).text + u" : " + app::toText(curve.getFirstDateDCEntry()) + u", " +
           app::toText(curve.getSecondDateDCEntry());
  };
  switch (curve.getCurveDeterminationType()) {
    case Determination::dates:
      return withDates(kByDate);
    case Determination::layer:
      return Caption(kByLayer).text + u" : " + curve.getString(RyCurve::kLayerName);
    case Determination::containers:
      return withDates(kByContainer);
    case Determination::setExtern:
      return Caption(kViaApi).text;
    case Determination::fields:
      return u"via Datafields";
    default:
      return {};
  }
}

// Offers no curve that would lead back to the one of the row.
Column<RyCurve> reference(RyEditorHelper& list, int heading, app::Slot slot) {
  const Choices<Text> others([&list] {
    std::vector<Choice<Text>> all;
    for (const auto& curve : list.list()->getElementList()) {
      all.push_back({curve->getName(), curve->getName()});
    }
    return all;
  });
  const auto leadsNotBack = [&list, slot](RyCurve& curve, const CellContent& name) {
    const auto& curves = static_cast<app::RyCurveHandler&>(*list.list());
    const RyCurve* const other = curves.getCurveByName(std::get<Text>(name));
    return !other || !curves.isReferenceChain(*other, curve, slot);
  };
  const Choices<Text> choices = others.with(kNoReference, {});
  const bool canBeAxis = slot == RyCurve::kFillReferenceCurve;
  return Column<RyCurve>::choice(
             heading, text(slot),
             canBeAxis ? choices.with(kFlatline, Text(RyCurve::kAxis)) : choices)
      .offersIf(leadsNotBack)
      .width(110);
}

Column<RyCurve> fill(int heading, int highlight) {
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
      In::shown(kSource, sourceOf)
          .button([&context](RyCurve& curve) {
            return RyCurveSourceModify(context, curve).doModalWithFont();
          })
          .width(150),
      filterColumn<RyCurve>(context, filter, context.filterNames(app::TableKind::mainData))
          .enabledIf([](RyCurve& curve) {
            return curve.getCurveDeterminationType() == Determination::layer;
          })
          .width(110),
      In::line(kLineType, [](RyCurve& curve) { return curve.getHighlight(); }).width(80),
      reference(list, kStackReference, RyCurve::kStackReferenceCurve),
      reference(list, kFillReference, RyCurve::kFillReferenceCurve),
      fill(kPattern, RyCurve::kCurveHighlight),
      reference(list, kSecondFillReference, RyCurve::kFillReference2Curve),
      fill(kSecondPattern, RyCurve::kAdditionalHighlight),
      In::choice(kOverloadCalendar, text(RyCurve::kOverloadResultsCalendarName),
                 context.names(ElementType::calendar).with(kNotSpecified, {}))
          .width(150),
      updateBehaviorColumn(list, RyCurve::kUpdateBehaviorName),
  };
}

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
  return {.type = ElementType::curve,
          .columns = columnsOf<RyCurve>(curveColumns),
          .renamesUsers = true,
          .prepareNew = [](RyEditorHelper&,
                           app::RyAttribute& copy) { static_cast<RyCurve&>(copy).clearPoints(); },
          .mayRemove = releaseUsers};
}

}  // namespace ui
