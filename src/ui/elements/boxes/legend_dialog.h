#pragma once

#include "app/settings/border/legend_data.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {

// The legend around a printed chart: its title, how its entries are arranged, and their font.
class RyLegendDialog final : public KlBADialog {
 public:
  RyLegendDialog(const DialogContext& context, app::RyLegendData& legend);

 private:
  Layout content() override;
  bool commit() override;

  Layout titleRow();
  Layout arrangementGroup();
  bool isFixedTo(app::LegendArrangement single) const;

  app::RyLegendData& legend_;
  app::RyLegendData edited_;
};

}  // namespace ui
