#pragma once

#include <cstdint>

#include "vocabulary/object_type.h"
#include "vocabulary/result.h"

// The interface of the chart engine. Objects are named by handles; their attributes, kinds and
// modes by the names in vocabulary/.
//
// Every function takes the id of a client first and answers a `Result`: `noSystem` while there is
// no client at all, `unknownClient`, `cancelled`, or what the client's error handler made of the
// failure. A get that fails leaves the caller's value alone.
//
// Texts end with a zero; null is an empty one. A buffer comes with its size in units, the zero
// included; a text that does not fit is `bufferTooSmall`, and nothing is written. Pointers for
// results may be null. Times travel as `ClientAttr::timeMode` says.
//
// The functions that a client gives to the engine may call the interface. In some the engine is
// halfway through using objects: those that draw or answer with data (`ClientAttr::entryCallback`,
// `recordCallback`, `rankTitleCallback`, the three for drawing) and `linkProgressCallback`. They
// can read and create, but what changes or deletes objects is `stillInUse`; so is painting while a
// picture is painted.
//
// Clients are independent: many may work at once, each on one thread at a time.

using YcClientId = int32_t;
using YcHandle = vocabulary::Handle;
using YcText = const char16_t*;

// `ycCreate…` writes 0 for the handle when it fails. `ycDelete…` answers `stillInUse` while other
// objects hold the object.
#define YC_LIFE(Kind)                                                              \
  int ycCreate##Kind(YcClientId, YcHandle parent, int32_t kind, YcHandle* object); \
  int ycDelete##Kind(YcClientId, YcHandle object)
// For some attributes `*value` or the buffer is also an input.
#define YC_ATTRIBUTES(Kind)                                                             \
  int ycSet##Kind##Attr(YcClientId, YcHandle object, int32_t attribute, int32_t value,  \
                        YcText text = nullptr);                                         \
  int ycGet##Kind##Attr(YcClientId, YcHandle object, int32_t attribute, int32_t* value, \
                        int32_t size = 0, char16_t* buffer = nullptr)
#define YC_POINTERS(Kind)                                                                    \
  int ycSet##Kind##PtrAttr(YcClientId, YcHandle object, int32_t attribute, int64_t pointer); \
  int ycGet##Kind##PtrAttr(YcClientId, YcHandle object, int32_t attribute, int64_t* pointer)
#define YC_OBJECT(Kind) \
  YC_LIFE(Kind);        \
  YC_ATTRIBUTES(Kind)

// ---- The system and its clients

// Ids start at 1; the lowest free one is given. An option of 1 or more makes point sizes count the
// whole line spacing of a font.
int ycCreateClient(YcText name, YcText remark, int32_t option, YcClientId* client);
int ycDeleteClient(YcClientId, YcClientId target);  // with all its objects
YC_ATTRIBUTES(Client);                              // the object is a client id
YC_POINTERS(Client);
int ycSetClientHotRegion(YcClientId, YcClientId target, int32_t schema, int32_t region,
                         int32_t action);
int ycGetClientHotRegion(YcClientId, YcClientId target, int32_t schema, int32_t region,
                         int32_t* action);
int ycSetRGBValues(YcClientId, YcClientId target, int32_t index, int32_t red, int32_t green,
                   int32_t blue);
int ycGetRGBValues(YcClientId, YcClientId target, int32_t index, int32_t* red, int32_t* green,
                   int32_t* blue);
int ycSetPrinterRGBValues(YcClientId, YcClientId target, int32_t index, int32_t red, int32_t green,
                          int32_t blue);
int ycGetPrinterRGBValues(YcClientId, YcClientId target, int32_t index, int32_t* red,
                          int32_t* green, int32_t* blue);

int ycSetSystemAttr(YcClientId, int32_t attribute, int32_t value, YcText text = nullptr);
int ycGetSystemAttr(YcClientId, int32_t attribute, int32_t* value, int32_t size = 0,
                    char16_t* buffer = nullptr);
int ycValidateMode(YcClientId, int32_t mode);  // does nothing while any client is inside a call

// ---- Objects of any kind; `type` is not read

int ycSetObjectAttr(YcClientId, int32_t type, YcHandle object, int32_t attribute, int32_t value,
                    YcText text = nullptr);
int ycGetObjectAttr(YcClientId, int32_t type, YcHandle object, int32_t attribute, int32_t* value,
                    int32_t size = 0, char16_t* buffer = nullptr);
int ycSetObjectPtrAttr(YcClientId, int32_t type, YcHandle object, int32_t attribute,
                       int64_t pointer);
int ycGetObjectPtrAttr(YcClientId, int32_t type, YcHandle object, int32_t attribute,
                       int64_t* pointer);
int ycCopyObjectAttr(YcClientId, YcHandle source, YcHandle target);  // 0: the template node or link
// `id` has room for 80 units. It receives the object's name, or its number as 32 bits.
int ycGetIDFromSystem(YcClientId, YcHandle object, YcHandle* owner, int32_t* type,
                      char16_t* id = nullptr);
// Finds an object of an `ObjectType` in its owner's table; `key` points to its number or its name.
// With the owner −1, `type` is a `HandleOperation`.
int ycGetHandleFromSystem(YcClientId, YcHandle owner, int32_t type, void* key, YcHandle* object);

// ---- Projects and files

YC_OBJECT(Project);  // the parent is a client id
int ycScheduleProject(YcClientId, YcHandle projectOrStructure, YcHandle changedNodes);
int ycSaveProject(YcClientId, YcHandle project, YcText file, int32_t unused = 0);
int ycLoadProject(YcClientId, YcText file, int32_t unused, YcHandle* project);
int ycSaveChartObjects(YcClientId, YcHandle chart, YcText file, int32_t groups);
// With `merge` they take the place of those that have their IDs, which leave the chart.
int ycLoadChartObjects(YcClientId, YcHandle chart, YcText file, int32_t groups, int32_t merge);

// ---- Data containers

YC_OBJECT(TC);
int ycGetTCEntryLength(YcClientId, YcHandle container, int32_t index, int32_t* length);
int ycGetTCNoOfEntries(YcClientId, YcHandle container, int32_t* count);
int ycSetAllTCEntries(YcClientId, YcHandle container, char16_t separator, YcText text);
int ycReadTCEntry(YcClientId, YcHandle container, int32_t index, int32_t size, char16_t* buffer);
int ycReadTCEntryEx(YcClientId, YcHandle container, int32_t index, int32_t code, int32_t* value,
                    int32_t size, char16_t* buffer);
// `code` is an `EntryCode`. These take stored containers only.
int ycWriteDCEntry(YcClientId, YcHandle container, int32_t index, int32_t code, int32_t value,
                   YcText text);
int ycWriteDCEntryEx(YcClientId, YcHandle container, int32_t index, int32_t code, int32_t value,
                     YcText text, double number);
int ycWriteDCEntryString(YcClientId, YcHandle container, int32_t index, YcText text);
int ycReadDCEntry(YcClientId, YcHandle container, int32_t index, int32_t code, int32_t* value,
                  int32_t size, char16_t* buffer);
int ycReadDCEntryEx(YcClientId, YcHandle container, int32_t index, int32_t code, int32_t* value,
                    int32_t size, char16_t* buffer, double* number);
// The same through a node, link, box, grid or value line; `field` is container × 10000 + entry.
int ycWriteObjectDCEntry(YcClientId, YcHandle object, int32_t field, int32_t code, int32_t value,
                         YcText text);
int ycWriteObjectDCEntryEx(YcClientId, YcHandle object, int32_t field, int32_t code, int32_t value,
                           YcText text, double number);
int ycReadObjectDCEntry(YcClientId, YcHandle object, int32_t field, int32_t code, int32_t* value,
                        int32_t size, char16_t* buffer);
int ycReadObjectDCEntryEx(YcClientId, YcHandle object, int32_t field, int32_t code, int32_t* value,
                          int32_t size, char16_t* buffer, double* number);

// ---- Collections, selectors and dictionaries
// Where a parameter is named in the plural, it takes one object, a collection or a selector.

YC_OBJECT(Cltn);  // the parent is a project or a client id
int ycAddToCltn(YcClientId, YcHandle collection, YcHandle objects, int32_t* added);
int ycRemoveFromCltn(YcClientId, YcHandle collection, YcHandle objects, int32_t* removed);
int ycIsMemberOfCltn(YcClientId, YcHandle collection, YcHandle object, int32_t* isMember);
int ycClearCltn(YcClientId, YcHandle collection);
int ycGetCltnElement(YcClientId, YcHandle collection, int32_t walk, int32_t* type,
                     YcHandle* element);
YC_OBJECT(Selector);

YC_OBJECT(Dict);  // the parent is a client id; the kind says which of the two keys counts
int ycAddToDict(YcClientId, YcHandle dictionary, int32_t key, YcText textKey, int32_t value);
int ycRemoveFromDict(YcClientId, YcHandle dictionary, int32_t key, YcText textKey);
int ycGetKeyFromDict(YcClientId, YcHandle dictionary, int32_t value, int32_t* key, int32_t size,
                     char16_t* textKey);
int ycGetValueFromDict(YcClientId, YcHandle dictionary, int32_t key, YcText textKey,
                       int32_t* value);
int ycGetDictElement(YcClientId, YcHandle dictionary, int32_t walk, int32_t* key, int32_t size,
                     char16_t* textKey, int32_t* value);

// ---- Charts, views and printing

YC_OBJECT(Chart);
int ycUpdateChart(YcClientId, YcHandle chart, YcHandle objects);  // 0: the whole chart
int ycGenerateSubChart(YcClientId, YcHandle chart, YcHandle collection, YcHandle structure,
                       YcHandle* subChart);
// `printer` is a handle, or 1 for the printer of that name. `pages` are pairs of a first and a last
// page, up to a pair whose last page is 0.
int ycPrintChart(YcClientId, YcHandle chart, YcHandle printer, YcText printerName,
                 const int32_t* pages = nullptr);
YC_OBJECT(PageLayout);
YC_POINTERS(PageLayout);
YC_OBJECT(Printer);  // the parent is a client id

YC_OBJECT(View);
YC_POINTERS(View);
int ycResizeView(YcClientId, YcHandle view, int32_t x, int32_t y, int32_t width, int32_t height);
int ycResizeViewDefault(YcClientId, YcHandle view);
// In pixels; four zeros stand for the whole view.
int ycRepaintView(YcClientId, YcHandle view, int32_t left, int32_t top, int32_t right,
                  int32_t bottom);
int ycRepaintViewHDC(YcClientId, YcHandle view, int64_t deviceContext, int32_t left, int32_t top,
                     int32_t right, int32_t bottom);
int ycScrollView(YcClientId, YcHandle view, int32_t unit, int32_t horizontal, int32_t vertical);
// What a percentage of the whole chart is in the unit of a scroll.
int ycGetViewScrollDistance(YcClientId, YcHandle view, int32_t unit, int32_t axis, int32_t percent,
                            int32_t* distance);
int ycFitIntoView(YcClientId, YcHandle view, YcHandle objects);  // or a chart, or a rectangle
int ycPrintView(YcClientId, YcHandle view, int32_t attribute);   // does nothing
int ycDrawGraphObjInView(YcClientId, YcHandle nodeOrLink, YcHandle drawView, YcHandle rect);
int ycGetHandlesForWindow(YcClientId, int64_t window, int64_t unused, YcHandle* project,
                          YcHandle* chart, YcHandle* view);

// ---- Nodes and links. Node 0 and link 0 are the templates; chart 0 is no chart.

YC_LIFE(Node);
int ycSetNodeAttr(YcClientId, YcHandle chart, YcHandle nodes, int32_t attribute, int32_t value,
                  YcText text = nullptr);
int ycSetNodeAttrEx(YcClientId, YcHandle chart, YcHandle nodes, YcHandle layer, int32_t attribute,
                    int32_t value, YcText text = nullptr);
int ycSetNodePtrAttr(YcClientId, YcHandle chart, YcHandle nodes, YcHandle layer, int32_t attribute,
                     int64_t pointer);
int ycGetNodeAttr(YcClientId, YcHandle chart, YcHandle node, int32_t attribute, int32_t* value,
                  int32_t size = 0, char16_t* buffer = nullptr);
int ycGetNodeAttrEx(YcClientId, YcHandle chart, YcHandle node, YcHandle layer, int32_t attribute,
                    int32_t* value, int32_t size = 0, char16_t* buffer = nullptr);
int ycRemoveNode(YcClientId, YcHandle chart, YcHandle nodes);
int ycCutNodes(YcClientId, YcHandle nodes);
int ycPasteNodes(YcClientId, YcHandle node, int32_t mode, YcHandle referenceNode);
int ycInsertNode(YcClientId, YcHandle node, int32_t mode, YcHandle referenceNode);
int ycGetNodeCoord(YcClientId, YcHandle chart, YcHandle node, int32_t mode, int32_t* x, int32_t* y);
int ycGetNodeCoordEx(YcClientId, YcHandle chart, YcHandle node, YcHandle layer, int32_t mode,
                     int32_t* x, int32_t* y);

YC_LIFE(Link);  // a failed creation leaves the handle alone
int ycSetLinkAttr(YcClientId, YcHandle chart, YcHandle links, int32_t attribute, int32_t value,
                  YcText text = nullptr);
int ycGetLinkAttr(YcClientId, YcHandle chart, YcHandle link, int32_t attribute, int32_t* value,
                  int32_t size = 0, char16_t* buffer = nullptr);
int ycGetLinkHandle(YcClientId, YcHandle predecessor, YcHandle successor, int32_t mode,
                    YcHandle* link);
int ycRouteLink(YcClientId, YcHandle chart, YcHandle links, YcHandle position);
int ycRemoveLink(YcClientId, YcHandle chart, YcHandle links);
int ycGetLinkCoord(YcClientId, YcHandle chart, YcHandle link, int32_t mode, int32_t* x, int32_t* y);

YC_OBJECT(Structure);
YC_OBJECT(Layouter);  // and link types

// ---- Net charts

// Lays out the whole net, or only the nodes of a collection. The last two are not read.
int ycPosNodesByLayouter(YcClientId, YcHandle layouter, YcHandle chart, YcHandle collection,
                         YcHandle reference, int32_t flag);
int ycOptimizeLinks(YcClientId, YcHandle optimizer, YcHandle chart, YcHandle links);
// Into a free cell near the reference node, or without one in a corner; see NetPlace.
int ycInsertGraphicNode(YcClientId, YcHandle chart, YcHandle referenceNode, int32_t place,
                        YcHandle node);
// Hides or shows what lies below the node in `clusters`. Links of `net` (a structure or a project)
// stand in for those of hidden nodes; the collections, which may be 0, learn which came and went.
int ycCollapseNodeInStructure(YcClientId, YcHandle net, YcHandle node, YcHandle clusters,
                              YcHandle chart, YcHandle removed, YcHandle created);
int ycExpandNodeInStructure(YcClientId, YcHandle net, YcHandle node, YcHandle clusters,
                            YcHandle chart, YcHandle removed, YcHandle created);
// `part` is BundlePart::node, `side` a BundleSide. The bundle is 0 when too few links are alike.
int ycTieBundle(YcClientId, YcHandle net, YcHandle chart, YcHandle links, int32_t part,
                int32_t side, YcHandle* bundle);
int ycUntieBundle(YcClientId, YcHandle bundles);
int ycSetBundleAttr(YcClientId, YcHandle bundles, int32_t attribute, int32_t value,
                    YcText text = nullptr);
int ycGetBundleAttr(YcClientId, YcHandle bundle, int32_t attribute, int32_t* value,
                    int32_t size = 0, char16_t* buffer = nullptr);

// ---- What things look like

YC_OBJECT(Hlt);
int ycAddNodeHlt(YcClientId, YcHandle chart, YcHandle nodes, YcHandle highlight);
int ycRemoveNodeHlt(YcClientId, YcHandle chart, YcHandle nodes, YcHandle highlight);
int ycAddLinkHlt(YcClientId, YcHandle chart, YcHandle link, YcHandle highlight);
int ycRemoveLinkHlt(YcClientId, YcHandle chart, YcHandle link, YcHandle highlight);
int ycAddBoxHlt(YcClientId, YcHandle chart, YcHandle boxes, YcHandle highlight);
int ycRemoveBoxHlt(YcClientId, YcHandle chart, YcHandle boxes, YcHandle highlight);

YC_OBJECT(Fmt);
int ycSetFieldAttr(YcClientId, YcHandle format, YcText field, int32_t attribute, int32_t value,
                   YcText text = nullptr);
int ycGetFieldAttr(YcClientId, YcHandle format, YcText field, int32_t attribute, int32_t* value,
                   int32_t size = 0, char16_t* buffer = nullptr);
YC_OBJECT(Layer);
YC_OBJECT(Symbol);
YC_OBJECT(InclGraphic);
YC_POINTERS(InclGraphic);

// ---- Bands, places, and what lies there

int ycInsertBand(YcClientId, YcHandle chart, int32_t kind, int32_t relation, YcHandle position);
int ycDeleteEmptyBands(YcClientId, YcHandle chart, int32_t mode, int32_t* count);
YC_ATTRIBUTES(Band);  // the object is a position in the band

YC_OBJECT(Position);
int ycSetPositionDoubleAttr(YcClientId, YcHandle position, int32_t attribute, int32_t value,
                            YcText text, double number);
int ycGetPositionDoubleAttr(YcClientId, YcHandle position, int32_t attribute, int32_t* value,
                            int32_t size, char16_t* buffer, double* number);
int ycSetPosition(YcClientId, YcHandle reference, YcHandle position, int32_t mode, int32_t first,
                  int32_t second);
int ycGetPosition(YcClientId, YcHandle reference, YcHandle position, int32_t mode, int32_t* first,
                  int32_t* second);
int ycGetNextRasterPosition(YcClientId, YcHandle source, int32_t mode, int32_t count,
                            YcHandle target);
YC_OBJECT(Rect);
YC_OBJECT(Frame);
YC_OBJECT(Area);

YC_OBJECT(Box);  // box 0 is the template
int ycSetBoxPtrAttr(YcClientId, YcHandle boxes, int32_t attribute, int64_t pointer);
int ycGetBoxCoord(YcClientId, YcHandle chart, YcHandle box, int32_t mode, int32_t* x, int32_t* y);

YC_OBJECT(OC);  // containers of free objects
int ycInsertOC(YcClientId, YcHandle container);
int ycRemoveOC(YcClientId, YcHandle container);
int ycSetOCValues(YcClientId, YcHandle container, int32_t mode, int32_t first, int32_t second,
                  int32_t third, int32_t fourth);
int ycGetOCValues(YcClientId, YcHandle container, int32_t mode, int32_t* first, int32_t* second,
                  int32_t* third, int32_t* fourth);

// ---- Scales, grids and curves

YC_OBJECT(Axis);
YC_OBJECT(Section);
YC_OBJECT(Scale);
YC_OBJECT(Ribbon);
int ycInsertRibbon(YcClientId, YcHandle scale, YcHandle section, YcHandle ribbon, int32_t place,
                   YcHandle referenceRibbon);
int ycRemoveRibbon(YcClientId, YcHandle scale, YcHandle section, YcHandle ribbon);
YC_OBJECT(Grid);
YC_OBJECT(ValueLine);
YC_OBJECT(Curve);
int ycModifyCurveData(YcClientId, YcHandle curve, int32_t operation, int32_t first, int32_t second,
                      YcHandle object, int32_t value);
int ycModifyCurveDataDouble(YcClientId, YcHandle curve, int32_t operation, int32_t first,
                            int32_t second, YcHandle object, double value);

// ---- Calendars and times

YC_OBJECT(Calendar);
YC_OBJECT(Profile);
YC_OBJECT(Interval);
YC_OBJECT(Time);
// `target` is a calendar or a profile; `when` an interval, a recurrent time or 0.
int ycAddProfile(YcClientId, YcHandle target, int32_t mode, YcHandle when, YcHandle profile);
int ycRemoveProfile(YcClientId, YcHandle target, int32_t mode, YcHandle when, YcHandle profile);
// `operand` is a time object, which receives the result, or an interval. Calendar 0 always works.
int ycCalcWithCalendar(YcClientId, YcHandle calendar, int32_t operation, YcHandle operand,
                       int32_t unit, int32_t* value);

// ---- What lies at a pixel of a view

int ycIdentifyObject(YcClientId, YcHandle view, int32_t x, int32_t y, int32_t* type,
                     YcHandle* object);
int ycIdentifyHotRegion(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle object,
                        int32_t* region);
int ycIdentifyField(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle object, int32_t size,
                    char16_t* field);
int ycIdentifyFieldEx(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle object,
                      int32_t size, char16_t* field, YcHandle* owner);
int ycIdentifyLegendField(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle legend,
                          YcText key, int32_t size, char16_t* field);
int ycIdentifyRibbon(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle scale,
                     YcHandle* ribbon);
int ycIdentifyLayer(YcClientId, YcHandle view, int32_t x, int32_t y, int32_t mode, YcHandle node,
                    YcHandle* layer, int32_t* index);
int ycIdentifyInterval(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle grid,
                       YcHandle startTime, YcHandle endTime, YcHandle* interval);
int ycIdentifyCurvePoint(YcClientId, YcHandle view, int32_t x, int32_t y, int32_t mode,
                         YcHandle curve, int32_t* point);
int ycIdentifyLinkRegion(YcClientId, YcHandle view, int32_t x, int32_t y, YcHandle link,
                         int32_t* region);
int ycProcessClick(YcClientId, YcHandle view, YcText event, int32_t x, int32_t y, int32_t keys,
                   int32_t* result, YcHandle* object);

// ---- What follows the pointer during a drag

YC_OBJECT(Phantom);
YC_POINTERS(Phantom);
// Shows it with the pointer at this pixel of the view, or moves it there.
int ycDrawPhantom(YcClientId, YcHandle view, YcHandle phantom, int32_t x, int32_t y);

#undef YC_OBJECT
#undef YC_POINTERS
#undef YC_ATTRIBUTES
#undef YC_LIFE
