#pragma once

#include "app/elements/handler.h"

// The two windows that can float beside a Gantt chart.
namespace app {

// The world view is an overview of the whole chart that marks the visible part.
enum class AdditionalViewType { world = 0, legend = 1 };

enum class AdditionalViewMode {
  dockedLeft = 1,
  dockedRight = 2,
  dockedTop = 3,
  dockedBottom = 4,
  overChart = 5,
  floating = 6,  // in a window that the user can move
};

// In which directions it may scroll, so that a long chart is not shown too small.
enum class AdditionalViewScrolling { none = 0, horizontal = 1, vertical = 2, automatic = 3 };

// The settings of one of them. Its subtype is its AdditionalViewType.
class RyAdditionalViewData : public RyAttribute {
 public:
  enum : Slot {
    kType = 0,
    kBorder = 1,
    kWindowMode = 2,
    kScrollBarMode = 3,
    kVisible = 4,
    kLeft = 5,
    kTop = 6,
    kWidth = 7,
    kHeight = 8,
    kUpdateBehaviorName = 11,
    kBorderColor = 12,
    kMarkingColor = 13,  // world view only
    kSuppressed = 20,    // not stored
  };

  RyAdditionalViewData();

  void setDefaults(int subType = kNoSubType) override;
  // Writing the world view also removes its older keys.
  bool writeSettings(KlBAIniFile& ini, TextView section, bool force = false) override;

  AdditionalViewType getType() const;

  // A suppressed view isn't shown, though it is set to be visible.
  bool isVisible() const { return evaluateYesNoString(kVisible); }
  void setVisible(bool visible) { setYesNoString(kVisible, visible); }
  bool isSuppressed() const { return evaluateYesNoString(kSuppressed); }
  bool isShown() const { return isVisible() && !isSuppressed(); }

  bool hasBorder() const { return evaluateYesNoString(kBorder); }
  void setBorder(bool border) { setYesNoString(kBorder, border); }
  uint32_t getBorderColor() const { return getColorAsARGB(kBorderColor); }
  void setBorderColor(uint32_t argb) { setColorAsARGB(kBorderColor, argb); }
  uint32_t getWorldViewMarkingColor() const { return getColorAsARGB(kMarkingColor); }
  AdditionalViewMode getWindowMode() const;
  AdditionalViewScrolling getScrollBarMode() const;

  // In pixels, as they are asked for; a position of −1 is left to the view.
  int getLeft() const { return getInt(kLeft); }
  void setLeft(int left) { setInt(kLeft, left); }
  int getTop() const { return getInt(kTop); }
  void setTop(int top) { setInt(kTop, top); }
  int getWidth() const { return getInt(kWidth); }
  void setWidth(int width) { setInt(kWidth, width); }
  int getHeight() const { return getInt(kHeight); }
  void setHeight(int height) { setInt(kHeight, height); }

 private:
  void slotChanged(Slot slot) override;
  void readExtras(KlBAIniFile& ini) override;
  void followType();
};

// After reading, the list has a view of each type.
class RyAdditionalViewHandler : public ElementHandler<RyAdditionalViewData> {
 public:
  explicit RyAdditionalViewHandler(RyGlobalDataHolder& holder);

  RyAdditionalViewData* getAdditionalViewByType(
      AdditionalViewType type) const;  // the first, or null

  // It counts as a change of the user's, and is written back with those.
  void toggleAdditionalViewVisibility(AdditionalViewType type);
  void setViewsSuppressed(bool suppressed);
  void noteChangeByUser();

  // Older configurations have the world view among the parameters.
  void importLegacyWorldViewSettings(KlBAIniFile& ini);

 private:
  void afterReadElements() override;
};

}  // namespace app
