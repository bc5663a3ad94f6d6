#pragma once

#include <cstdint>
#include <optional>

#include "canvas/pictures/bitmap_manager.h"
#include "canvas/pictures/free_object.h"
#include "canvas/pictures/qmf_import.h"
#include "foundation/core/text.h"

namespace canvas {

// A picture from a file, or handed in by the caller, in a box of the chart.
class KlInclGraphic : public KlFreeObject {
  KL_CLASS(1202, 1202, 4001)

 public:
  explicit KlInclGraphic(foundation::KlSystem* system = nullptr);

  const foundation::KlString& getFileName() const { return *fileName_; }
  // Another name also forgets what is known of the old file, and its transparent colour.
  void setFileName(const foundation::KlString& name);
  // See KlBmManager.
  bool setImage(std::int64_t handle) { return bitmaps_.setImage(handle); }
  std::int64_t getImageHandle() const { return bitmaps_.getImage(); }

  // Of the file: unknown without one, for one that cannot be read, and with a bitmap by handle.
  enum Type : std::int32_t { unknown = 0, qmf = 2, image = 3 };
  Type getGraphicType();
  // Its natural size: world units of a QMF picture, pixels of others.
  std::optional<SizeWd> getGraphicSize();

  // Result::fileNotFound when the file cannot be read. Nothing is drawn until the name changes.
  std::int32_t errorCode = 0;
  std::int32_t transparentColor = KlBmManager::opaque;
  // With any value above 0, a QMF picture is stretched to its box.
  void setSourceRect(const RectWd& rect) { sourceRect_ = rect; }
  // A NinePoint: where a QMF picture that keeps its proportions stands in the box.
  void setAlignment(std::int32_t code) override { alignment_ = code; }

  void drawYourself(foundation::KlObject* view, foundation::KlObject* container, KlPainter& painter,
                    PointWd corner, SizeWd size) override;

  void fields(foundation::Fields& fields) override;

 private:
  bool isFromMemory() const { return getImageHandle() != 0; }
  bool hasFile() const { return errorCode == 0 && !fileName_->isEmpty(); }
  Type findType();

  foundation::Ref<foundation::KlString> fileName_;
  Type type_ = unknown;
  std::optional<KlQmfImportFilter> qmf_;
  KlBmManager bitmaps_;
  RectWd sourceRect_;
  std::int32_t alignment_ = int(vocabulary::NinePoint::center);
};

}  // namespace canvas
