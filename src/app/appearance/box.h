#pragma once

#include <memory>

#include "app/engine_names.h"
#include "wrapper/boxes.h"

namespace app {

// A box for texts outside of nodes, which has a format of its own and may have a record of its own.
class RyBox : public GfBox {
 public:
  enum class Use { legend = 1, objectContainer = 5 };

  // Without a project it has no record.
  RyBox(GfChart& chart, BoxMode mode, Use use, GfProject* recordParent = nullptr);
  ~RyBox() override;

  GfChart& getChart() const { return chart_; }
  GfFormat& getFormat() const { return *format_; }
  // Gives it a new, empty format in place of the former one.
  GfFormat& resetFormat();
  void setFieldText(int field, TextView text);  // nothing without a record

 private:
  GfChart& chart_;
  Use use_;
  std::unique_ptr<GfFormat> format_;
  std::unique_ptr<GfDataContainer> record_;
};

}  // namespace app
