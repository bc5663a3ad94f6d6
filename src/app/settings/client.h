#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <unordered_map>

#include "app/engine_names.h"
#include "foundation/core/guards.h"
#include "wrapper/core/client.h"

namespace app {

class RyGlobalDataHolder;

// Stands where a colour text names no colour.
inline constexpr TextView kNoColorText = u"YC_NIL";

// The engine's client of one control. It carries the control's settings into the engine, converts
// dates and colours for it, and shows its errors.
class RyClient : public GfClient {
 public:
  static constexpr uint32_t kWindowColor = 0xFFFFFFFF;  // a server has no other

  explicit RyClient(RyGlobalDataHolder& holder);
  ~RyClient() override;

  // Hands the holder's records to the engine: fonts, formats, language, time zone and calendar
  // weeks. With the base year all seconds change their meaning, so that is for the start only.
  // Error messages are on afterwards.
  enum class BaseYear { kept, updated };
  void updateAttributes(BaseYear baseYear = BaseYear::kept);

  // Null unless time scheduling is enabled.
  GfgsClient* getSchedulerClient() const;

  // In which the engine's time base begins.
  int getOriginYear() const { return originYear_; }
  // Between the dates of ole_date.h and the engine's seconds. No date is 0 in both, and so is one
  // outside of the engine's time base.
  uint32_t DATE2Seconds(double date) const;
  double seconds2DATE(uint32_t seconds) const;

  // The engine's times belong to a project. This one is for those that only convert.
  const GfProject& getConversionProject() const;

  // Fills the palette from the configuration, and takes its switches for the display.
  void loadColorMapping();

  // The index of a colour in the palette, which takes it in if it is new. kNoColorText is
  // Color::unset; a text that is no colour, also an empty one, is Color::none.
  int getColorIndex(uint32_t argb);
  int getColorIndex(TextView color);
  Text getColorString(int index) const;
  // As ARGB; 0 for Color::none.
  uint32_t getGFCOLOR(int index) const;
  void setGFCOLOR(int index, uint32_t argb);
  // Whether a data field may name a colour by this index.
  bool isMappedColorIndex(int index) const;

  // From 0 for black to 255 for white.
  static int getLightness(uint32_t argb);

  // Whether the engine's errors go to the messenger. Answers what held before.
  bool showErrorMessages(bool show);
  void setLastError(int32_t code, TextView text) override;

 private:
  friend class ExplainedErrors;

  void applyGraphicAttributes();
  void applyBaseYear();
  void applyDaylightSaving();
  void applyCalendarWeeks();
  void loadPalette();

  RyGlobalDataHolder& holder_;
  std::unique_ptr<GfgsClient> scheduler_;
  mutable std::unique_ptr<GfProject> conversionProject_;
  int originYear_;
  double firstDate_;  // second 0
  std::unordered_map<uint32_t, int> colorIndexes_;
  int nextColorIndex_;  // all below it are known here
  bool colorsLoaded_ = false;
  bool directColorsInFields_ = false;
  bool showsErrors_ = false;
  const std::function<Text()>* explanation_ = nullptr;
};

// While this lives the engine's errors are noted as the client's last error, but not shown.
class [[nodiscard]] HiddenErrorMessages {
 public:
  explicit HiddenErrorMessages(RyClient& client)
      : client_(client), before_(client.showErrorMessages(false)) {}
  ~HiddenErrorMessages() { client_.showErrorMessages(before_); }
  HiddenErrorMessages(const HiddenErrorMessages&) = delete;
  HiddenErrorMessages& operator=(const HiddenErrorMessages&) = delete;

 private:
  RyClient& client_;
  bool before_;
};

// While this lives the engine's errors are shown with this text, for a caller that knows more.
class [[nodiscard]] ExplainedErrors {
 public:
  ExplainedErrors(RyClient& client, std::function<Text()> text)
      : text_(std::move(text)), explanation_(client.explanation_, &text_) {}

 private:
  std::function<Text()> text_;
  foundation::Restore<const std::function<Text()>*> explanation_;
};

}  // namespace app
