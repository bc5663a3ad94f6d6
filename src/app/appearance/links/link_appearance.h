#pragma once

#include <optional>

#include "app/elements/handler.h"
#include "app/elements/highlight.h"
#include "vocabulary/routing.h"

namespace app {

// How the links that pass a filter are drawn: line, routing, symbols at the ends, and the layers at
// which they start and end.
class RyLinkAppearance : public RyAttributeEx {
 public:
  enum : Slot {
    kPrePortLayerName = 0,
    kSucPortLayerName = 1,
    kFilterName = 2,
    kVisible = 3,
    kPrePortSymbol = 6,
    kSucPortSymbol = 7,
    kRoutingType = 8,
  };
  static constexpr int kLastPortSymbol = 222;

  RyLinkAppearance();

  bool isVisible() const { return evaluateYesNoString(kVisible); }
  void setVisible(bool visible) { setYesNoString(kVisible, visible); }
  std::optional<RoutingKind> getRoutingType() const;  // nothing: others decide

  int getPrePortSymbol() const { return getInt(kPrePortSymbol); }
  int getSucPortSymbol() const { return getInt(kSucPortSymbol); }
  // A number behind the last symbol is refused.
  bool setPrePortSymbol(int symbol) { return setPortSymbol(kPrePortSymbol, symbol); }
  // The layers themselves: layers.findReferredBy(appearance, {kPrePortLayerName}).
  bool usesPortLayers() const;

  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }

  void setDefaults(int subType = kNoSubType) override;

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void afterReading() override;
  bool setPortSymbol(Slot slot, int symbol);

  RyHighlight highlight_{HighlightKind::link};
  Derived<std::optional<RoutingKind>> routing_;
};

// The link appearances of a chart, in the order in which they are laid over each other.
class RyLinkAppearanceHandler : public ElementHandler<RyLinkAppearance> {
 public:
  explicit RyLinkAppearanceHandler(RyGlobalDataHolder& holder);
  RyLinkAppearanceHandler(const RyLinkAppearanceHandler& other);
  ~RyLinkAppearanceHandler() override;

  // A name that is in use, in any case, is reported and refused.
  bool addAppearance(std::unique_ptr<RyLinkAppearance> appearance);
  bool removeAppearance(TextView name);
  bool usesPortLayers() const;

  // Makes and fills the engine highlight unless it is there.
  static GfHighlight& prepareGfObjects(const EngineContext& context, RyLinkAppearance& appearance);
  // Fills it again, and the label's format too.
  static void updateGfObjects(const EngineContext& context, RyLinkAppearance& appearance);
  void updateAllGfObjects(const EngineContext& context);
  // The format of the links' labels; null when it names none, and in a Gantt chart.
  static GfFormat* getGfFormat(const EngineContext& context, RyLinkAppearance& appearance);

  void applyToChart(RyBarChart& chart) override;

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  void elementLeaves(RyAttribute& appearance) override;

  // Of deleted appearances. Links that are not drawn may hold them for as long as they last.
  Transient<std::vector<std::unique_ptr<GfHighlight>>> formerLooks_;
};

}  // namespace app
