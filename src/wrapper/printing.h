#pragma once

#include "vocabulary/page_layout.h"
#include "wrapper/core/client.h"

namespace wrapper {

// How a chart is cut into pages, and where they go.
class GfPageLayout : public Typed<GfObject, PageLayoutAttr> {
 public:
  explicit GfPageLayout(GfChart& chart);
  GfPageLayout(GfClient& client, Handle handle);
};

// A device or a file that charts are printed to.
class GfPrinter : public Typed<GfObject, PrinterAttr> {
 public:
  explicit GfPrinter(GfClient& client);
  GfPrinter(GfClient& client, Handle handle);
};

}  // namespace wrapper
