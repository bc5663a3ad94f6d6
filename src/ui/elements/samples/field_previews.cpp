/*
 * Draws the previews of formats and boxes, and finds out at which side of a field a right click
 * would insert another. A format appears in the label of a sample bar if a layer is given, and
 * otherwise in a grey box in the middle of the picture. Along with the picture, draw returns the
 * places of the fields in the order of their indices, by which the mouse methods find the field
 * under a point. Looks and texts are changed in copies that last for one call.
 */
#include "ui/elements/samples/field_previews.h"

#include <algorithm>

#include "app/appearance/box.h"
#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/layers/layer.h"
#include "app/base/texts/number_text.h"
#include "app/data/data_table_handler.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "ui/elements/samples/sample_bar.h"

namespace ui {
namespace {

using namespace vocabulary;
using app::FieldPosition;

constexpr app::TextView kFrameColor = u"RGB(192,192,192)";

// A chart with nothing but a box, in the middle of the picture.
struct SampleBox : SampleChart {
  SampleBox(app::RyGlobalDataHolder& holder, const app::RyObjectContainer& original)
      : SampleChart(holder), box(original) {
    box.createGfObjectContainer(chart());
  }

  // It takes 90 % of the picture, or less where that would need too strong a zoom.
  void center(Size pixels) {
    constexpr int64_t kLargest = kFullZoom * 9 / 10, kStrongestZoom = 2 * kFullZoom;
    app::GfObjectContainer& container = *box.getGfObjectContainer();
    // The update has to come before the size is read. If there are no values, zeros are used,
    // which the divisions below guard against.
    chart().update(&container);
    const auto [x, y, width, height] =
        container.getValues(ContainerValues::world).value_or(app::GfObjectContainer::Values());
    const Size room = fit(pixels);
    // The strictest of the three limits wins. Where the room is 400 by 300, a box of 600 by 100
    // gets 0.6 of the full zoom from its width, not 2.7 from its height. A box of 100 by 50 would
    // get 3.6 and is held at 2. The products are 64 bits wide so that they don't overflow.
    const int64_t zoom = std::min({kStrongestZoom, kLargest * room.width / std::max(width, 1),
                                   kLargest * room.height / std::max(height, 1)});
    // Fits a second time, now with the zoom, to learn the size of the world in which the box is
    // centred. In a world 1000 wide, a box of 600 starts at 200.
    const Size world = fit(pixels, static_cast<int>(std::max<int64_t>(zoom, 1)));
    // The values set next are those of the upper left corner, so the origin must be there.
    container.set(ContainerAttr::origin, NinePoint::topLeft);
    container.setValues(ContainerValues::world,
                        {(world.width - width) / 2, (world.height - height) / 2, width, height});
  }

  std::vector<Rect> placesOfFields(int count) {
    std::vector<Rect> places;
    // Adds one place per field, so that positions in the result remain field indices. The box must
    // have been centred before.
    for (int field = 0; field < count; ++field) {
      places.push_back(pixelsOf([&](app::GfRect& rect) {
        return box.getGfObjectContainer()->fill(ContainerAttr::fieldRect, rect,
                                                app::getFieldNameByIndex(field));
      }));
    }
    return places;
  }

  app::RyObjectContainer box;
};

app::RyObjectContainer greyFrame() {
  app::RyObjectContainer box;
  box.setDefaults();
  box.getHighlight()->setString(app::RyHighlight::kLineColor, kFrameColor);
  return box;
}

}  // namespace

// Formats

std::optional<RyPreview::Picture> RyFormatPreview::draw(Size pixels) {
  const Use use = use_();
  if (!use.format) return {};
  return use.layer ? drawLabel(pixels, use) : drawBox(pixels, use);
}

RyPreview::Picture RyFormatPreview::drawLabel(Size pixels, const Use& use) const {
  // The copy keeps the layer's own look, while the loop replaces its format key by key with the
  // one to be shown.
  app::RyLayerBase layer(*use.layer);
  for (const app::Key& key : use.format->getKeyTable().keys()) {
    layer.getRyFormat().setString(key.slot, use.format->getString(key.slot));
  }
  SampleBar sample(chart(), {{&layer}});
  sample.fitRow(pixels);
  Picture picture{sample.paint(pixelRatio())};
  for (int field = 0; field < use.format->getNoOfFields(); ++field) {
    picture.parts.push_back(sample.placeOfField(0, field));
  }
  return picture;
}

RyPreview::Picture RyFormatPreview::drawBox(Size pixels, const Use& use) const {
  SampleBox sample(chart().getGlobalDataHolder(), greyFrame());
  const app::EngineContext context = contextOf(sample, chart());
  app::modifyGfHighlight(context.client, sample.box.getHighlight()->engine(),
                         *sample.box.getHighlight());
  app::RyBox& box = sample.box.createBox(sample.chart(), sample.project());
  box.set(BoxAttr::separatorColor, context.client.getColorIndex(kFrameColor));
  app::GfFormat& format = box.getFormat();
  app::modifyGfFormat(context, format, *use.format);
  chart().getProject().getDataTableHandler().convertFormatFieldTexts(format,
                                                                     app::FieldConversion::toNames);
  const int count = use.format->getNoOfFields();
  // Text fields show their number counted from 1, so field 0 reads "1". Fields of other types stay
  // as they are.
  for (int field = 0; use.numbersFields && field < count; ++field) {
    if (use.format->getFieldType(field) != app::FormatFieldType::text) continue;
    format.field(app::getFieldNameByIndex(field))
        .set(FieldAttr::constantText, app::toText(field + 1));
  }
  sample.center(pixels);
  return {sample.paint(pixelRatio()), sample.placesOfFields(count)};
}

// Within an eighth of the field, but not in its corners.
std::optional<FieldPosition> RyFormatPreview::sideAt(Point point) const {
  constexpr int kLeastReach = 3;
  const Rect field = placeOf(partAt(point));
  if (field.empty()) return {};
  // A field of 160 by 40 has borders 20 wide and 5 high. One that is 16 wide would have only 2,
  // and gets 3 so that the mouse can still hit it.
  const int x = std::max(field.width / 8, kLeastReach), y = std::max(field.height / 8, kLeastReach);
  const bool left = point.x < field.x + x, right = point.x >= field.x + field.width - x;
  const bool above = point.y < field.y + y, below = point.y >= field.y + field.height - y;
  // Equal answers mean either the middle, where both are false, or a corner, where both are true.
  // In the field of 160 by 40, the point (10, 20) is at the left, while (10, 2) is in a corner and
  // gives none.
  if ((left || right) == (above || below)) return {};
  return left    ? FieldPosition::left
         : right ? FieldPosition::right
         : above ? FieldPosition::above
                 : FieldPosition::below;
}

void RyFormatPreview::rightClick(const Input& input) {
  // Comes first because onInsert learns only the side and not the field, so the click on the field
  // must have been handled by then.
  press(input);
  const std::optional<FieldPosition> side = sideAt(input.at);
  // Whoever sets offersInsertion has to set onInsert as well, since only the former is tested for
  // being empty.
  if (side && offersInsertion && offersInsertion(*side)) onInsert(*side);
}

ToolTip RyFormatPreview::toolTipAt(Point point) {
  const std::optional<FieldPosition> side = sideAt(point);
  // The hint appears only over the field that is already selected; elsewhere the usual tool tip
  // stays.
  const bool isOffered =
      side && selected && selected() == partAt(point) && offersInsertion && offersInsertion(*side);
  return {isOffered ? Text(u"Right click to insert a field here") : toolTip};
}

// Boxes

std::optional<RyPreview::Picture> RyObjectContainerPreview::draw(Size pixels) {
  const app::RyObjectContainer* const original = box_();
  if (!original) return {};
  SampleBox sample(chart().getGlobalDataHolder(), *original);
  app::RyObjectContainerHandler& handler = chart().getProject().getObjectContainerHandler();
  // The look is applied before the box is centred, so that its size is taken with that look.
  handler.applyLook(sample.box, contextOf(sample, chart()));
  sample.center(pixels);
  return Picture{sample.paint(pixelRatio()),
                 sample.placesOfFields(handler.getNoOfFormatFields(sample.box))};
}

}  // namespace ui
