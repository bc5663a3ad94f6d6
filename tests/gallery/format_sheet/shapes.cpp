/*
 * Fills one bitmap with lines of formats and saves it as a PNG. drawShapesAndFields sets up the
 * bitmap, the canvas and the painter, then passes one Sheet through three drawing functions. Each
 * of them gets a format from newFormat, changes it and hands it to add, which draws it at once.
 * The Sheet keeps the place for the next format, so the order of the calls decides where things
 * appear. Drawing takes place between beginDrawing and endDrawing, before the bitmap is saved.
 */
#include <functional>

#include "canvas/painter.h"
#include "canvas/screen/screen_canvas.h"
#include "engine/core/command_system.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/free_objects.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/raster_graphics.h"
#include "tests/gallery/format_sheet/sheet.h"

namespace format_sheet {
namespace {

using namespace engine;

// Sets formats side by side, in lines.
class Sheet {
 public:
  Sheet(KlSystem& system, KlPainter& painter) : system(system), painter_(painter) {}

  // An empty text makes each text field show its own name; otherwise all of them get the same
  // text. Leaves that asText turns away, such as symbols, are left as the definition made them.
  // The values set here are defaults that callers may override before add.
  Ref<YcFormat> newFormat(std::u16string_view definition, std::u16string_view text) const {
    const Ref<YcFormat> format = make<YcNodeFormat>(&system);
    format->setLayoutDef(definition);
    for (YcFmtLeaf* const leaf : format->getFieldList()) {
      YcTextField* const field = asText(leaf);
      if (!field) continue;
      field->constantText = text.empty() ? field->getName().view() : text;
      field->fieldWidth = 800;
      field->margins = {40, 20, 40, 20};
      field->horAlignment = HorizontalAlignment::center;
      field->verAlignment = VerticalAlignment::center;
    }
    return format;
  }

  // Callers have changed fields since the layout was defined, so a new layout is requested before
  // the size is read. A format that would cross the right edge starts a new line, but the fit
  // isn't tested again, so one wider than the canvas is still drawn.
  void add(YcFormat& format, const HiliteValues& look = {}) {
    Local<YcHilite> hilite(&system);
    hilite.values = look;
    format.requestRelayout();
    if (corner_.x + format.getTotalWidth() > painter_.getCanvas().getRectWd().x2) newLine();
    format.draw({painter_, corner_, hilite});
    corner_.x += format.getTotalWidth() + gap;
    bottom_ = std::max(bottom_, corner_.y + format.getTotalHeight());
  }
  // The next line starts below the tallest format so far: one of height 500 at y 200 sets bottom_
  // to 700, and the new line begins at 900. A second call with nothing added in between changes
  // nothing.
  void newLine() { corner_ = {gap, bottom_ + gap}; }

  KlSystem& system;

 private:
  static constexpr int32_t gap = 200;

  KlPainter& painter_;
  PointWd corner_{gap, gap};
  // Lowest edge of what has been drawn; it never shrinks, so lines can't overlap.
  int32_t bottom_ = 0;
};

void drawShapes(Sheet& sheet) {
  const FrameStyle styles[] = {
      {.lineThickness = 20, .shadow = 1, .shadowColor = Color::grey},
      {.lineThickness = 20, .innerFrame = false, .pileDepth = 2, .shadowColor = Color::darkCyan},
      {.lineThickness = 40, .doubleFrame = 1, .innerFrame = false, .shadow = 1},
      {.lineThickness = 1, .effect3D = Effect3D::raised, .labelled = 1, .title = u"A1"}};
  // Declared outside the loops, so that the pattern moves on with each labelled shape.
  auto strike = static_cast<int>(StrikePattern::slashed);
  for (const FrameStyle& style : styles) {
    using enum FrameShape;
    for (const FrameShape shape : {rectangle, rounded, oval, hexagon, parallelogram, pointedLeft,
                                   circle, ellipse, triangleUp, triangleDown, triangleLeft,
                                   triangleRight, arrowLeft, arrowRight, file, listing, rhombus}) {
      const Ref<YcFormat> format = sheet.newFormat(u"$Task", {});
      format->setShapeType(shape);
      format->setFrameStyle(style);
      HiliteValues look{.fill = {{{style.labelled ? Color::lightGrey : Color::yellow}}}};
      if (style.labelled) {
        // Cycles through the values 2 to 8: a counter of 6 gives 8, and 7 gives 2 again.
        look.strikePattern = static_cast<StrikePattern>(strike++ % 7 + 2);
        look.strike.color.index = Color::red;
      }
      sheet.add(*format, look);
    }
    sheet.newLine();
  }
}

void drawTexts(Sheet& sheet) {
  // The change runs after the defaults, so it can replace them, and before add, because add draws
  // immediately.
  const auto addText = [&](const std::function<void(YcTextField&)>& change) {
    const Ref<YcFormat> format = sheet.newFormat(u"$a", u"Pour the foundations of the east wing");
    YcTextField& field = *asText(format->getLeaf(u"a"));
    field.fieldWidth = 1500;
    field.horAlignment = HorizontalAlignment::left;
    change(field);
    sheet.add(*format);
  };
  for (const int16_t lines : {1, 3}) {
    using enum CutMode;
    for (const CutMode mode :
         {trimNone, trimCharacters, trimWords, ellipsisCharacters, ellipsisWords, ellipsisPath,
          wrapWords, clipWords, keepWordsComplete, reduceFont, reduceFontAndSuppress}) {
      addText([&](YcTextField& field) {
        field.cutMode = mode;
        field.smallestFontSize = 6;
        field.setLineCount(lines);
      });
    }
    sheet.newLine();
  }
  // One step drives three settings at once: 0 means no extra spacing, left and top; 1 means 10
  // percent and centered; 2 means 20 percent, right and bottom.
  for (const int step : {0, 1, 2}) {
    addText([&](YcTextField& field) {
      field.fieldWidth = 2600;
      field.setLineCount(5);
      field.setLineSpacingPercent(int16_t(10 * step));
      field.horAlignment = std::array{HorizontalAlignment::left, HorizontalAlignment::center,
                                      HorizontalAlignment::right}[step];
      field.verAlignment = std::array{VerticalAlignment::top, VerticalAlignment::center,
                                      VerticalAlignment::bottom}[step];
    });
  }
  for (const int16_t angle : {90, 270}) {
    addText([&](YcTextField& field) {
      field.cutMode = CutMode::ellipsisCharacters;
      field.rotation = angle;
    });
  }
  addText([](YcTextField& field) {
    field.constantText = u"wait";
    field.fieldWidth = 3400;
    field.repeatText = true;
    field.repeatDistance = 200;
  });
}

void drawGroups(Sheet& sheet) {
  // Both formats share this one symbol, in the symbol field as well as in the text field d.
  const Ref<YcUserSymbol> plus = make<YcUserSymbol>(&sheet.system);
  plus->setSymbolNumber(-103036);
  for (const FieldFill fill : {FieldFill::plain, FieldFill::shaded}) {
    const Ref<YcFormat> format =
        sheet.newFormat(u"$left[$top[(($a--($b//$c))//@symbol)-->gauge--$d]$foot]$right", {});
    // The cast is unchecked, so the name in the definition has to keep its @, which makes it a
    // symbol field.
    auto& symbol = static_cast<YcSymbolField&>(*format->getField(u"symbol"));
    symbol.graphic = plus;
    symbol.graphicsWidth = 700;
    symbol.margins = {60, 60, 60, 60};
    symbol.verAlignment = VerticalAlignment::center;
    asText(format->getLeaf(u"d"))->symbol = plus;
    format->getField(u"b")->fillColors[0] = Color::green;
    format->getField(u"c")->fillPattern = FillPattern::horizontalGradient;
    format->getField(u"c")->fillColors = {Color::white, Color::cyan};
    format->setFrameStyle({.lineThickness = 20});
    sheet.add(*format, {.fill = {{{Color::lightGrey}}}, .fieldFill = fill});
  }
}

}  // namespace

void drawShapesAndFields(const std::filesystem::path& png) {
  const Ref<YcCmdSystem> system = make<YcCmdSystem>();
  platform::Bitmap bitmap(1700, 700, platform::Bitmap::Format::rgb);
  bitmap.clear(0xFFFFFFFF);
  platform::RasterGraphics graphics(bitmap);
  Local<KlScreenCanvas> canvas(system.get());
  // The canvas gets the address of graphics, which is declared earlier and therefore outlives it.
  canvas.setOutsideTarget({.graphics = &graphics});
  canvas.setDeviceRect({0, 0, bitmap.width(), bitmap.height()});

  const Ref<KlPainter> painter = canvas.createPainter();
  painter->beginDrawing();
  Sheet sheet(*system, *painter);
  drawShapes(sheet);
  drawTexts(sheet);
  drawGroups(sheet);
  painter->endDrawing();
  platform::saveImage(bitmap, platform::ImageKind::png, png);
}

}  // namespace format_sheet
