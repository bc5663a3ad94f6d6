/*
 * Declares a record that interprets its settings only when they are asked for. Flags go through
 * evaluateYesString() and numbers through toInt() at each call, while names are looked up in the
 * source file, so nothing has to be refreshed after a read. Setters work in the opposite
 * direction: they turn the value into text and hand it to change() together with the member.
 */
#pragma once

#include "app/base/texts/number_text.h"
#include "app/engine_names.h"
#include "app/settings/setting.h"
#include "vocabulary/bars.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/client.h"
#include "vocabulary/marking.h"
#include "vocabulary/routing.h"

namespace app {

// The section "GraphicAttributes": how all charts of a control mark objects, draw links and size
// fonts. The values are kept as texts, so that they are written as they came. A getter answers 0
// for a name that has no value.
class RyGraphicAttributesData : public SettingsRecord {
 public:
  using SettingsRecord::SettingsRecord;

  SettingsTable table() override;
  // Overridden because the mark of links may come from that of nodes, which a row of the table
  // can't express.
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;

  // Rows and nodes.
  bool getCHARowCenteredFlag() const { return KlBATool::evaluateYesString(rowCentered_); }
  void setCHARowCenteredFlag(bool centered) { change(rowCentered_, yesOrNo(centered)); }
  int getNODDrawingPriority() const { return toInt(nodeDrawingPriority_); }
  int getBarDefaultLayerFormatMargins() const { return numberOrNone(layerFormatMargins_); }
  bool getBARReversedCurveOrderFlag() const;

  // Marks; the other mark types by their SettingId.
  const Text& getBOXBoxMarkColor() const { return boxMarkColor_; }
  const Text& getNODNodeMarkColor() const { return nodeMarkColor_; }

  // Links.
  JoinMark getCLIBranchingSymbol() const;
  LinkCorners getCLIConnectionType() const;
  void setCLIConnectionType(LinkCorners corners);
  int getCLIMinimalLinkWidth() const { return toInt(minimalLinkWidth_); }
  RoutingKind getBARLinkRoutingType() const;
  int getNETSucPortSymbol() const { return toInt(successorPortSymbol_); }
  LinkLayer getCHADefPrePortRefObject() const { return predecessorPortLayer_; }
  LinkLayer getCHADefSucPortRefObject() const { return successorPortLayer_; }
  // These two and the margins above are −1 when they aren't set.
  int getBarJoinWidth() const { return numberOrNone(joinWidth_); }
  int getBarLinkWidth() const { return numberOrNone(linkWidth_); }

  // Fonts and pictures.
  bool getCLIFontAntiAliasing() const { return KlBATool::evaluateYesString(fontAntiAliasing_); }
  void setCLIFontAntiAliasing(bool on) { change(fontAntiAliasing_, yesOrNo(on)); }
  bool getNewFontSizing() const { return KlBATool::evaluateYesString(newFontSizing_); }
  // Independent of getNewFontSizing(): neither flag switches the other on.
  bool getNewFontSizingOnLayerAnnotations() const {
    return KlBATool::evaluateYesString(newLayerFontSizing_);
  }
  // RyGlobalDataHolder::getInclGraphic() asks this for each picture, to choose between the
  // transparency of the first pixel and the one that is stored.
  bool getCHABitmapTransparencyAutoDetect() const {
    return KlBATool::evaluateYesString(detectsTransparency_);
  }
  bool getAlphaOnColorPicker() const { return KlBATool::evaluateYesString(alphaOnColorPicker_); }

 private:
  // The same spelling as the initial texts of rowCentered_ and fontAntiAliasing_, the two members
  // that are set with it.
  static TextView yesOrNo(bool yes) { return yes ? u"YES" : u"NO"; }
  // Keeps a setting that is absent apart from one that is zero: an empty text gives −1, "0" gives
  // 0.
  static int numberOrNone(TextView text) { return text.empty() ? -1 : toInt(text); }

  Text outputLanguage_ = u"YC_GERMAN";
  Text rowCentered_ = u"YES";
  Text nodeVerticalAlignment_, nodeHorizontalAlignment_, layerFormatMargins_;
  Text nodeDrawingPriority_ = u"0";
  Text reversedCurveOrder_ = u"YC_YES";
  Text borderExistence_ = u"YC_NO";
  Text borderColor_, borderThickness_;

  Text areaMarkType_, boxMarkType_, boxFieldMarkType_, groupMarkType_;
  Text nodeMarkType_, nodeFieldMarkType_, linkMarkType_;
  Text boxMarkColor_ = u"RGB(0,0,0)";
  Text nodeMarkColor_ = u"RGB(0,0,0)";

  Text branchingSymbol_ = u"YC_NONE";
  Text connectionType_ = u"YC_SLANT_ORTHOGONAL";
  Text linkRoutingType_ = u"YC_ORTHOGONAL";
  Text minimalLinkWidth_, joinWidth_, linkWidth_, predecessorPortSymbol_, successorPortSymbol_;
  // The exceptions among the members: they are held as values, so their getters need no lookup,
  // and the table translates them.
  LinkLayer predecessorPortLayer_ = LinkLayer::bottom;
  LinkLayer successorPortLayer_ = LinkLayer::bottom;

  Text fontThreshold_;
  Text fontAntiAliasing_ = u"YES";
  Text newFontSizing_ = u"NO";
  Text newLayerFontSizing_ = u"NO";
  Text detectsTransparency_ = u"YC_YES";
  Text alphaOnColorPicker_ = u"YC_NO";
  // These and dragDelay_ are reached through table() alone, which carries their keys through a
  // read and a write.
  Text handlePaletteChanged_, queryNewPalette_, zoomFactorRelative_, autoScrollDelay_;
  Text dragDelay_ = u"0";
};

}  // namespace app
