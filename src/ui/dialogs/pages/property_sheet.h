#pragma once

#include <filesystem>
#include <functional>

#include "platform/ui/controls/tabs.h"
#include "ui/dialogs/pages/page.h"

namespace ui {

// All settings of a chart, on seven pages. They are written together, or not at all.
//
// Some need the document opened anew. The sheet then ends and says so; its caller does that, and
// shows another sheet while the user goes on.
class PropertySheet final : public KlBADialog {
 public:
  // What a sheet leaves to its caller and to the next one.
  struct Session {
    std::filesystem::path folder;  // where configurations lie
    std::function<void(const std::filesystem::path&)> exportConfiguration;

    bool hasChanged = false;  // anything, for good
    int page = 0;
    std::optional<Point> corner = {};  // of its window
    enum class Next { nothing, reopen, import } next = Next::nothing;
    std::filesystem::path imported;
    bool goesOn = false;
  };

  PropertySheet(const DialogContext& context, TextView product, app::RyMultiProject& project,
                app::RyBarView& view, Session& session);

  Session& session() const { return session_; }
  // Something has changed that Cancel can't take back.
  void noteChange();

 private:
  Layout content() override;
  void described() override;
  bool isModified() const override;
  bool commit() override;
  void noteApplied() override;
  DialogId helpId() const override;
  bool keyDown(const Input& input) override;

  void writePages();

  Session& session_;
  app::RyBarView& view_;
  std::vector<std::unique_ptr<RyBasePPGDialog>> pages_;
  Tabs* tabs_ = nullptr;
};

}  // namespace ui
