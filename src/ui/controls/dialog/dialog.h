#pragma once

#include <filesystem>
#include <functional>

#include "app/base/dialogs/input_messages.h"
#include "platform/ui/controls/dialog.h"
#include "ui/controls/dialog/dialog_ids.h"
#include "ui/names.h"

namespace app {
class HostView;
class RyGlobalDataHolder;
}  // namespace app

namespace ui {

// Where a dialog opens. All of it outlives the dialog.
struct DialogContext {
  Desktop& desktop;
  app::RyGlobalDataHolder& holder;
  app::HostView* view = nullptr;          // for the font and for help
  std::filesystem::path fileFolder = {};  // the only one that file dialogs show
  // What the user is to read beside the dialog, also when that has closed.
  std::function<void(const Text&)> tell = [](const Text&) {};
};

// The base of the application's dialogs. One describes its content, edits a working copy, and
// writes that in `commit`:
//
//   Layout NoteDialog::content() {
//     return form({{u"Text:", edit(text(note_, kText))},
//                  {u"Margin:", spin(number(note_, kMargin), kMillimetres)}});
//   }
//
// While it is open, errors and questions of the layers below come as message boxes.
class KlBADialog : public Dialog {
 public:
  struct Options {
    bool apply = false;  // has that button; it is enabled while `isModified`
    bool help = false;
    int textCategory = 0;  // under which the application may replace its texts; 0 for none
  };
  KlBADialog(const DialogContext& context, TextView caption, DialogId id, Options options);
  KlBADialog(const DialogContext& context, TextView caption, DialogId id)
      : KlBADialog(context, caption, id, Options()) {}

  // Whether the user has confirmed it.
  bool doModalWithFont();
  bool hasApplied() const { return applied_; }

  const DialogContext& context() const { return context_; }
  DialogId id() const { return id_; }
  app::KlBADDXErrorHandler& reporter() { return reporter_; }
  // The application's text for that id, or else the built-in one.
  Text getSuppliedText(int id) const;

 protected:
  virtual bool isModified() const { return true; }  // the working copy differs
  // Something has been written that Cancel can't take back. That button reads "Close" then, as long
  // as it drops nothing.
  virtual void noteApplied();
  virtual DialogId helpId() const { return id_; }

  std::vector<Layout> buttons() override;
  void described() override;
  void refresh() override;
  bool keyDown(const Input& input) override;

 private:
  void supplyText(int id, Text& text) const;
  void requestHelp() const;

  DialogContext context_;
  DialogId id_;
  Options options_;
  app::KlBADDXErrorHandler reporter_;
  Control* cancelButton_ = nullptr;
  Text cancelCaption_;
  bool applied_ = false;
};

// That of the dialog in which the control lies, or else one with the built-in texts.
const app::KlBADDXErrorHandler& reporterOf(Control& control);

}  // namespace ui
