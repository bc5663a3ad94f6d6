#include "ui/controls/dialog/dialog.h"

#include "app/base/message_boxes.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"

namespace ui {
namespace {

constexpr int kOkId = 1;
constexpr int kCancelId = 2;
constexpr int kApplyId = 14756;
constexpr int kCloseId = 17014;
constexpr int kHelpId = 57670;

Theme themeOf(const app::HostView* view, const Theme& usual) {
  const app::DialogFont font = view ? view->getDialogFontNameAndSize() : app::DialogFont();
  if (font.name.empty()) return usual;
  return Theme(font.name, font.pointSize > 0 ? font.pointSize * 96.0 / 72 : Theme::kUsualFontSize);
}

}  // namespace

KlBADialog::KlBADialog(const DialogContext& context, TextView caption, DialogId id, Options options)
    : Dialog(context.desktop, caption), context_(context), id_(id), options_(options) {
  suppliedId = static_cast<int>(id);
  reporter_.setTextProvider(&context.holder);
}

bool KlBADialog::doModalWithFont() {
  Desktop& desktop = context_.desktop;
  const app::Restore font(desktop.theme,
                          themeOf(desktop.isModal() ? nullptr : context_.view, desktop.theme));
  const app::MessageBoxScope boxes(
      {.show = [&](TextView text, TextView title) { showMessage(desktop, text, title); },
       .ask = [&](TextView question) { return askYesOrNo(desktop, question); }});
  return run();
}

std::vector<Layout> KlBADialog::buttons() {
  std::vector<Layout> all{okButton().suppliedAs(kOkId), cancelButton().suppliedAs(kCancelId)};
  cancelButton_ = all.back().control().get();
  if (options_.apply) {
    const auto apply = [this] {
      if (commit()) noteApplied();
    };
    all.push_back(
        button(home().textOf(CommonText::apply), apply).suppliedAs(kApplyId).enabledIf([this] {
          return isModified() || isTyping();
        }));
  }
  if (options_.help) {
    all.push_back(cancelButton(home().textOf(CommonText::help), [this] {
                    requestHelp();
                  }).suppliedAs(kHelpId));
  }
  return all;
}

void KlBADialog::noteApplied() { applied_ = true; }

void KlBADialog::refresh() {
  if (!applied_ || !cancelButton_) return;
  Text close = home().textOf(CommonText::close);
  supplyText(kCloseId, close);
  cancelButton_->caption = isModified() || isTyping() ? cancelCaption_ : close;
}

void KlBADialog::requestHelp() const {
  if (context_.view) context_.view->eventHelpRequested(static_cast<int>(helpId()));
}

bool KlBADialog::keyDown(const Input& input) {
  if (input.key != Key::f1) return Dialog::keyDown(input);
  requestHelp();
  return true;
}

void KlBADialog::supplyText(int id, Text& text) const {
  const app::KlBATextEntryHandler* const texts = context_.holder.getTextEntryHandler();
  if (texts && id != 0 && options_.textCategory != 0) {
    texts->retrieveSuppliedText(options_.textCategory, id, text);
  }
}

Text KlBADialog::getSuppliedText(int id) const {
  Text text(app::loadString(id));
  supplyText(id, text);
  return text;
}

void KlBADialog::described() {
  for (Control* const control : descendants()) supplyText(control->suppliedId, control->caption);
  if (cancelButton_) cancelCaption_ = cancelButton_->caption;
}

const app::KlBADDXErrorHandler& reporterOf(Control& control) {
  static const auto& builtIn = *new app::KlBADDXErrorHandler;
  auto* const dialog = dynamic_cast<KlBADialog*>(control.window());
  return dialog ? dialog->reporter() : builtIn;
}

}  // namespace ui
