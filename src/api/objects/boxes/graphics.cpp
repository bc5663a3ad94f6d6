/*
 * Creates graphics loaded from a file or set from an image handle, and gives access to their
 * attributes and size. Setters translate between the values callers use and those the engine
 * stores, and report a result when a value cannot be taken.
 */
#include "api/typed/graphics.h"
#include "api/commands/object_kind.h"
#include "engine/raster/areas/free_objects.h"

namespace api {
namespace {

constexpr ObjectKind kGraphicKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcInclGraphic>(&client.system());
    },
    .includes = is<YcInclGraphic>,
};

// The name is set first because the graphic type can only be asked for afterwards. If the type is
// unknown the name is cleared, so a failed load does not bring back the earlier file. An empty
// name skips the type test and succeeds.
int loadGraphic(YcInclGraphic& graphic, std::u16string_view file) {
  graphic.setFileName(file);
  if (file.empty() || graphic.getGraphicType() != KlInclGraphic::unknown) return Result::ok;
  graphic.setFileName(KlString());
  return Result::unreadableGraphic;
}

int setTransparentColor(YcInclGraphic& graphic, int32_t color) {
  // Colors are decimal RRRGGGBBB: 255128000 splits into 255, 128 and 0 and is accepted, while
  // 256000000 fails on its first part. Negative values can pass only as one of the named constants
  // below.
  const bool isRgb =
      color >= 0 && color / 1'000'000 < 256 && color / 1000 % 1000 < 256 && color % 1000 < 256;
  if (color == TransparentColor::none) {
    graphic.transparentColor = KlBmManager::opaque;
  } else if (color == TransparentColor::ofFirstPixel) {
    graphic.transparentColor = KlBmManager::likeFirstPixel;
  } else if (isRgb) {
    graphic.transparentColor = color;
  } else {
    return Result::outOfRange;
  }
  return Result::ok;
}

// Inverse of setTransparentColor(); a plain color is returned as stored.
int32_t getTransparentColor(YcInclGraphic& graphic) {
  const int32_t color = graphic.transparentColor;
  return color == KlBmManager::opaque           ? TransparentColor::none
         : color == KlBmManager::likeFirstPixel ? TransparentColor::ofFirstPixel
                                                : color;
}

constexpr AttributeRows kGraphicRows = attributes({
    value<loadGraphic, &YcInclGraphic::getFileName>(GraphicAttr::fileName),
    value<setTransparentColor, getTransparentColor>(GraphicAttr::transparentColor),
    sets(GraphicAttr::image,
         [](YcInclGraphic& graphic, int64_t image) {
           return graphic.setImage(image) ? Result::ok : Result::wrongClass;
         }),
    gets<&YcInclGraphic::getImageHandle>(GraphicAttr::image),
    answers<Result::notAvailable>(GraphicAttr::withdrawn1318),
});
constexpr Attributes kGraphic{.rows = kGraphicRows};

}  // namespace

// Gives 0 by 0 when the graphic has no size. Both pointers are written directly and must not be
// null.
int getSizeOf(YcClientId clientId, Handle handle, int32_t* width, int32_t* height) {
  return query(blind("ycGetInclGraphicAttr"), clientId, {}, [&](YcClient& client) {
    const auto size = client.find<YcInclGraphic>(handle).getGraphicSize();
    *width = size ? size->width : 0;
    *height = size ? size->height : 0;
  });
}

}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(InclGraphic, kGraphicKind)
YC_ATTRIBUTE_FUNCTIONS(InclGraphic, only<YcInclGraphic, kGraphic>)
YC_POINTER_FUNCTIONS(InclGraphic, only<YcInclGraphic, kGraphic>)
