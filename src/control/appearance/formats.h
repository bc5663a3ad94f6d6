#pragma once

#include "app/appearance/formats/format.h"
#include "control/base/look_properties.h"
#include "gantt/format.h"

// What stands behind the public formats and their fields.
namespace gantt::detail {

enum class FormatUse { layer, table, box, line };

// All handles of a format have this in common.
struct FormatState {
  PartPositions fields;
};

// Its owner is the layer or the table. For a table, the element is the highlight of a kind of row,
// which names the format; else it is the format itself.
class FormatBinding : public ElementBinding {
 public:
  FormatBinding(ActXBaseControl& control, FormatUse use, RyAttribute& element, RyHandler* handler,
                RyAttribute* owner);

  FormatUse use() const { return use_; }
  RyFormat& format() const;
  FormatState& state() const;
  // `slot` is one of the format; kAllSlots for several.
  void showChange(Slot slot) const;

  std::shared_ptr<Binding> field(int index) const;
  std::shared_ptr<Walk> beginWalk() const;

 private:
  FormatUse use_;
};

// One item of the format's comma lists.
class FieldBinding : public FormatBinding {
 public:
  FieldBinding(const FormatBinding& format, int index);

  int item() const override { return *position_; }
  int position() const override { return item(); }
  const void* identity() const override;
  bool outlastsElement() const override { return false; }
  [[noreturn]] void refuseAsGone() const override { refuse<YcFormatOutOfScopeException>(); }

 private:
  PartPositions::Position position_;
};

// For the rows of both.
void showFormatChange(ElementBinding& format, Place changed);

YcLayerFormat formatOfLayer(ElementBinding& layer);
YcTableFormatCollection tableFormatsOf(ElementBinding& table);
YcTableFormat tableFormatOf(ElementBinding& table, RyHighlight& row);
YcBoxFormat boxFormatHandle(ActXBaseControl& control, RyFormat& format);

}  // namespace gantt::detail
