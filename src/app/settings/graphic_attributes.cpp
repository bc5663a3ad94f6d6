/*
 * Ties the keys of one section to the members of the record and turns the stored texts into typed
 * values on request. Reading and writing both go through table(), whose rows work on the members
 * themselves; readSettings() adds the one default that depends on another setting. The getters
 * look names up through RyDefineMapper at each call, and the setter for the link corners goes the
 * opposite way, from value to name.
 */
#include "app/settings/graphic_attributes.h"

#include "app/settings/symbolic_names.h"

namespace app {

using RyDefineMapper::getValue;

SettingsTable RyGraphicAttributesData::table() {
  // The mark types share one choice list for a missing key, and the tag tells their kinds apart:
  // boxes and groups both use "B", the fields of boxes and nodes both "F". They have no getters of
  // their own, so the id is how other code reaches them.
  const auto mark = [](TextView key, Text& type, TextView tag, int id) {
    return SettingKey(key, type).ifMissing(ChoiceList::graphicMarkTypes, tag).reachedAs(id);
  };
  // These two members hold a LinkLayer instead of a text, so the row has to translate between the
  // value and its name. The context portObject says which set of names applies.
  const auto portLayer = [](TextView key, LinkLayer& layer) {
    return SettingKey(key, asSymbolicName(layer, YCDefineContext::portObject));
  };
  return {
      {u"GraphicAttributes",
       {
           SettingKey(u"OutputLanguage", outputLanguage_),
           SettingKey(u"CLIBranchingSymbol", branchingSymbol_)
               .reachedAs(SettingId::branchingSymbol),
           SettingKey(u"VIEAutoScrollDelayTime", autoScrollDelay_),
           SettingKey(u"VIEDragDelayTime", dragDelay_),
           SettingKey(u"CHABorderExistence", borderExistence_)
               .reachedAs(SettingId::borderExistence),
           SettingKey(u"CLIConnectionType", connectionType_).reachedAs(SettingId::connectionType),
           SettingKey(u"CLIMinimalLinkWidth", minimalLinkWidth_),
           SettingKey(u"CLIFontThreshold", fontThreshold_)
               .ifMissing(ChoiceList::fontThresholds)
               .reachedAs(SettingId::clientFontThreshold),
           SettingKey(u"CHABorderColor", borderColor_)
               .ifMissing(ChoiceList::colors)
               .reachedAs(SettingId::borderColor),
           SettingKey(u"CHABorderThickness", borderThickness_)
               .ifMissing(ChoiceList::thicknesses)
               .reachedAs(SettingId::borderThickness),
           mark(u"AREMarkType", areaMarkType_, u"A", SettingId::areaMarkType),
           mark(u"BOXBoxMarkType", boxMarkType_, u"B", SettingId::boxMarkType),
           SettingKey(u"BOXBoxMarkColor", boxMarkColor_).reachedAs(SettingId::boxMarkColor),
           mark(u"BOXFieldMarkType", boxFieldMarkType_, u"F", SettingId::boxFieldMarkType),
           mark(u"NODFieldMarkType", nodeFieldMarkType_, u"F", SettingId::nodeFieldMarkType),
           mark(u"NODNodeMarkType", nodeMarkType_, u"N", SettingId::nodeMarkType),
           SettingKey(u"NODNodeMarkColor", nodeMarkColor_).reachedAs(SettingId::nodeMarkColor),
           mark(u"NODLinkMarkType", linkMarkType_, u"L", SettingId::linkMarkType),
           SettingKey(u"NODVerAlignment", nodeVerticalAlignment_)
               .ifMissing(ChoiceList::alignments, u"V")
               .reachedAs(SettingId::nodeVerticalAlignment),
           SettingKey(u"NODHorAlignment", nodeHorizontalAlignment_)
               .ifMissing(ChoiceList::alignments, u"H")
               .reachedAs(SettingId::nodeHorizontalAlignment),
           SettingKey(u"NODDrawingPriority", nodeDrawingPriority_),
           SettingKey(u"NETPrePortSymbol", predecessorPortSymbol_),
           SettingKey(u"NETSucPortSymbol", successorPortSymbol_),
           mark(u"GRPBoxMarkType", groupMarkType_, u"B", SettingId::groupMarkType),
           SettingKey(u"BARLinkRoutingType", linkRoutingType_),
           SettingKey(u"BARReversedCurveOrder", reversedCurveOrder_),
           SettingKey(u"CHARowCentered", rowCentered_),
           SettingKey(u"VIEZoomFactorRelative", zoomFactorRelative_)
               .ifMissing(ChoiceList::zoomFactors)
               .reachedAs(SettingId::viewZoomFactorRelative),
           SettingKey(u"HandlePaletteChanged", handlePaletteChanged_),
           SettingKey(u"QueryNewPalette", queryNewPalette_),
           portLayer(u"CHADefPrePortRefObject", predecessorPortLayer_),
           portLayer(u"CHADefSucPortRefObject", successorPortLayer_),
           SettingKey(u"NewFontSizing", newFontSizing_),
           SettingKey(u"NewFontSizingOnLayerAnnotations", newLayerFontSizing_),
           SettingKey(u"FontAntiAliasing", fontAntiAliasing_),
           SettingKey(u"CHABitmapTransparencyAutoDetect", detectsTransparency_),
           SettingKey(u"AlphaOnColorPicker", alphaOnColorPicker_),
           SettingKey(u"BarJoinWidth", joinWidth_),
           SettingKey(u"BarLinkWidth", linkWidth_),
           SettingKey(u"BarDefaultLayerFormatMargins", layerFormatMargins_),
       }}};
}

void RyGraphicAttributesData::readSettings(KlBAIniFile& ini, TextView) {
  // The section argument isn't used, because the table names its section itself.
  SettingsRecord::readSettings(ini);
  // Links without a mark type of their own are marked like nodes. This has to follow the reading,
  // since only then is the nodes' type known; done earlier it would copy the old one. The text is
  // assigned directly, not through change() as in the setters.
  if (linkMarkType_.empty()) linkMarkType_ = nodeMarkType_;
}

bool RyGraphicAttributesData::getBARReversedCurveOrderFlag() const {
  // Looks for "NO" anywhere in the text, so "NO" and "YC_NO" both turn the flag off. Everything
  // else, even an empty text, leaves it on, and the test depends on capitals.
  return reversedCurveOrder_.find(u"NO") == Text::npos;
}

JoinMark RyGraphicAttributesData::getCLIBranchingSymbol() const {
  // JoinMark{} is the zero of its type, the answer for a name without a value.
  return getValue(branchingSymbol_, JoinMark{});
}

LinkCorners RyGraphicAttributesData::getCLIConnectionType() const {
  return getValue(connectionType_, LinkCorners::byDefault);
}

void RyGraphicAttributesData::setCLIConnectionType(LinkCorners corners) {
  // Stored as the name that getCLIConnectionType() can look up again. The context is needed to
  // pick the name from those for connection types.
  change(connectionType_,
         RyDefineMapper::getYCDefineString(YCDefineContext::connectionType, corners));
}

RoutingKind RyGraphicAttributesData::getBARLinkRoutingType() const {
  return getValue(linkRoutingType_, RoutingKind::byChart);
}

}  // namespace app
