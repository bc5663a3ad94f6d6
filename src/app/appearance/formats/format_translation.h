#pragma once

#include <exception>
#include <optional>

#include "app/appearance/formats/format.h"
#include "app/elements/engine_context.h"

// How formats get into the engine. `change` is the slot that has changed; after a new layout string
// or new margins around it everything is set again.
namespace app {

class RyHighlight;

// An engine format, or one with the copies that data have called for. A copy keeps what it took
// from data, until the layout changes: release the copies then.
class FormatTarget {
 public:
  FormatTarget(GfFormat& format) : main_(&format) {}
  FormatTarget(EngineCopies<GfFormat>& formats) : main_(formats.main()), copies_(&formats) {}

  GfFormat* main() const { return main_; }
  void forEach(const auto& visit) const { copies_ ? copies_->forEach(visit) : visit(*main_); }
  void forEachFollower(EngineProperty property, const auto& visit) const {
    copies_ ? copies_->forEachFollower(property, visit) : visit(*main_);
  }

 private:
  GfFormat* main_;
  EngineCopies<GfFormat>* copies_ = nullptr;
};

// The engine lays the formats out once, when this ends.
class [[nodiscard]] FormatLayoutSuspension {
 public:
  explicit FormatLayoutSuspension(FormatTarget target);
  ~FormatLayoutSuspension() noexcept(false);  // a failure is told, unless it is a second one
  FormatLayoutSuspension(const FormatLayoutSuspension&) = delete;
  FormatLayoutSuspension& operator=(const FormatLayoutSuspension&) = delete;

 private:
  FormatTarget target_;
  const int errorsBefore_ = std::uncaught_exceptions();
};

// Where the format is shown.
struct FormatSetting {
  const RyHighlight* frame = nullptr;  // gives the frame when everything is set
  bool bitmapsInTextFields = false;    // also in those that are not marked as combined
  bool datesByTheirFormat = false;     // in fields that have a date format, and nothing to show
  // For the row of a group: the field with its title, or kNoField. Others show "<Group title>".
  std::optional<int> groupTitleField = {};
};

// Layout, look, data fields and bitmaps.
void modifyGfFormat(const EngineContext& context, FormatTarget target, const RyFormat& format,
                    int change = kAllSlots, const FormatSetting& setting = {});
// Only layout, look and fixed texts.
void modifyGfFormatWithoutDC(RyGlobalDataHolder& holder, FormatTarget target,
                             const RyFormat& format, int change = kAllSlots);
// Only the frame with its shadow and pile, as far as the highlight says; `change` is its slot.
void modifyGfFormatFrame(RyClient& client, FormatTarget target, const RyHighlight& highlight,
                         int change = kAllSlots);

// In stored texts, a backslash and an "n" stand for a new line.
Text withLineFeeds(TextView text);

}  // namespace app
