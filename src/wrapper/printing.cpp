/*
 * Sets up page layouts and printers as holders of attributes, each with a family of engine calls
 * and nothing of its own beyond construction.
 */
#include "wrapper/printing.h"

#include "wrapper/chart.h"
#include "wrapper/core/family.h"

namespace wrapper {

// The last two functions carry pointer attributes; the family of printers has none.
constexpr Family kPageLayouts{ObjectType::pageLayout, ycCreatePageLayout,  ycDeletePageLayout,
                              ycSetPageLayoutAttr,    ycGetPageLayoutAttr, ycSetPageLayoutPtrAttr,
                              ycGetPageLayoutPtrAttr};
constexpr Family kPrinters{ObjectType::printer, ycCreatePrinter, ycDeletePrinter, ycSetPrinterAttr,
                           ycGetPrinterAttr};

GfPageLayout::GfPageLayout(GfChart& chart) : Typed(kPageLayouts, chart, 0) {}
GfPageLayout::GfPageLayout(GfClient& client, Handle handle)
    : Typed(kPageLayouts, client, handle, Ownership::refers) {}

// Created from the client, so a printer belongs to no single chart.
GfPrinter::GfPrinter(GfClient& client) : Typed(kPrinters, client, 0) {}
GfPrinter::GfPrinter(GfClient& client, Handle handle)
    : Typed(kPrinters, client, handle, Ownership::refers) {}

}  // namespace wrapper
