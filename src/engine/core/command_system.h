#pragma once

#include <atomic>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "calendar/api_objects.h"
#include "engine/core/geometry.h"
#include "foundation/core/system.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/client.h"
#include "vocabulary/object_type.h"

namespace engine {

class YcStoredDC;
class YcWBSChart;

// All services of one client: base, graphics, data containers, object tables, formats, charts and
// projects. It is the system that the client's objects hold, and must outlive them.
class YcCmdSystem : public KlSystem {
  KL_CLASS(3001)

 public:
  explicit YcCmdSystem(int32_t clientId = 0);
  ~YcCmdSystem() noexcept override;

  // The command system behind itself or any of its services. `wrongClass` when there is none.
  static YcCmdSystem& of(KlSystem* system);

  KlSystem* getSubsystemObj(ClassId id) override;
  bool includes(const KlSystem* system) const;  // itself, or one of its services
  KlBaseSystem& base() const { return *base_; }

  // The names of months, weekdays and so on, for all that has none of its own.
  YcStoredDC& calendarTexts() const;

  // The number by which the application knows this client; call-backs pass it on.
  int32_t clientId() const { return clientId_; }

  // Marks the client as being inside a command, where timers must not cut in. Commands may nest.
  // When the outermost one is done, the client hears of what it has to know.
  class [[nodiscard]] Busy {
   public:
    explicit Busy(YcCmdSystem& system) : system_(system) { add(1); }
    ~Busy() {
      if (!system_.newExtents_.empty() && !system_.isInNestedCommand()) system_.tellNewExtents();
      add(-1);
    }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

   private:
    void add(int step) {  // only the client's thread writes
      std::atomic<int>& depth = system_.commandDepth_;
      depth.store(depth.load(std::memory_order_relaxed) + step, std::memory_order_relaxed);
    }
    YcCmdSystem& system_;
  };
  bool isBusy() const { return commandDepth_.load(std::memory_order_relaxed) > 0; }
  bool isInNestedCommand() const { return commandDepth_.load(std::memory_order_relaxed) > 1; }

  // While the engine calls the client halfway through a picture, a measure or a route. No command
  // may change or delete objects then.
  bool asksClient = false;

  // The tree charts that wait for their layout. They enter and leave by themselves.
  std::vector<YcWBSChart*> waitingTrees;

  // A chart can be half changed when its width or height becomes another one, and the client may do
  // anything with it once it hears of that. So it does after the command, or at once outside of
  // any. What changes several times is told once.
  void noteNewExtent(Handle chart, ExtentChange which);

  // Times cross the interface as texts, as seconds or in time objects, as the client has chosen.
  TimeMode timeMode = TimeMode::text;
  // Nothing for an empty text or the value 0. `badDateText` for a text that names no time.
  std::optional<Seconds> readTimeValue(int32_t value, std::u16string_view text);
  // Refuses a missing time, with a code that tells the mode.
  Seconds readRequiredTime(int32_t value, std::u16string_view text);
  KlString timeText(Seconds time, const KlDateFormat* format = nullptr);
  calendar::KlUniqueTime& timeObject(Handle handle);  // `wrongClass` for another kind

  // Between a time and the seconds that the clocks show, which daylight saving puts ahead.
  Seconds toLocalSeconds(Seconds time) const;
  Seconds fromLocalSeconds(Seconds local) const;

  bool recordsOldValues = false;  // the trace then tells the kind of a deleted object

 private:
  template <class Service, class... Arguments>
  Service& addService(Arguments... arguments);

  void tellNewExtents();

  struct NewExtent {
    Handle chart;
    ExtentChange which;
    bool operator==(const NewExtent&) const = default;
  };

  int32_t clientId_;
  std::atomic<int> commandDepth_ = 0;
  std::vector<NewExtent> newExtents_;
  std::vector<std::pair<ClassId, KlSystem*>> services_;  // held; each may use those before it
  KlBaseSystem* base_ = nullptr;
};

}  // namespace engine
