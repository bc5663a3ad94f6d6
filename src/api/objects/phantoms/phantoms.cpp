/*
 * Creates, deletes and draws phantoms on behalf of clients. kPhantomKind supplies the functions
 * for creating and removing, phantomAttributesOf the tables for reading and setting, and the
 * macros near the end build the client functions from them. Drawing is a command of its own, as it
 * needs a view as well as a phantom.
 */
#include "api/objects/phantoms/phantom_attributes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/feedback/curve_phantom.h"
#include "engine/feedback/nets/frame_phantom.h"
#include "engine/feedback/nets/link_phantom.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/feedback/rubber.h"
#include "foundation/tables/handle_table.h"

namespace api {
namespace {

// The parent must be a chart. A number that is no known kind gives null, for which kPhantomKind
// names wrongPhantomKind as the error.
Ref<KlObject> makePhantom(YcClient&, KlObject& parent, int32_t kind) {
  YcChart& chart = objectAs<YcChart>(parent);
  switch (PhantomKind{kind}) {
    case PhantomKind::rubberRect:
      return make<YcRubberRect>(chart);
    case PhantomKind::rubberLine:
      return make<YcRubberLine>(chart);
    case PhantomKind::node:
      return make<YcPhantomNode>(chart);
    case PhantomKind::linkSection:
    case PhantomKind::linkAnnotation:
      // One class serves both link kinds, so the kind is passed along.
      return make<YcPhantomLinkAnn>(chart, PhantomKind{kind});
    case PhantomKind::frame:
      return make<YcPhantomFrame>(chart);
    case PhantomKind::curve:
      return make<YcPhantomCurve>(chart);
  }
  return nullptr;
}

// Only a command that is at work on a phantom holds it. Its callback may delete it all the same.
void removePhantom(KlObject& object) {
  // This reference keeps the phantom alive to the end of the function, though the steps below give
  // up the other holds on it.
  const Ref<YcPhantom> phantom = &objectAs<YcPhantom>(object);
  phantom->hideInAllViews();
  phantom->detach();
  phantom->letGo();
  KlTableManager* const owner = phantom->getTableManager();
  // A phantom without a table manager is in no table, so nothing remains to be undone.
  if (!owner) return;
  // The table is found through the manager, so the manager is cleared only afterwards; the handle
  // goes last.
  owner->getTable(phantom->isA()).table->removeObject(phantom.get());
  phantom->setTableManager(nullptr);
  KlHandleTable::forget(*phantom);
}

constexpr ObjectKind kPhantomKind{
    .make = makePhantom,
    .includes = is<YcPhantom>,
    .createError = Result::wrongPhantomKind,
    .remove = removePhantom,
    .kindOf =
        [](const KlObject& phantom) {
          return static_cast<int32_t>(static_cast<const YcPhantom&>(phantom).getKind());
        },
};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Phantom, kPhantomKind)
YC_ATTRIBUTE_FUNCTIONS(Phantom, phantomAttributesOf)
YC_POINTER_FUNCTIONS(Phantom, phantomAttributesOf)

int ycDrawPhantom(YcClientId clientId, YcHandle view, YcHandle phantom, int32_t x, int32_t y) {
  return command(__func__, clientId, {view, phantom, x, y}, [&](YcClient& client) {
    YcView& shown = client.find<YcView>(view);
    YcPhantom& drawn = client.find<YcPhantom>(phantom);
    // A view that shows no chart offers nothing to draw on.
    if (!shown.getChart()) refuse(Result::noCanvas);
    drawn.drawAt(shown, {x, y});
  });
}
