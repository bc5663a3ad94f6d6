#include "ui/elements/base/name_dialogs.h"

#include <algorithm>

#include "platform/ui/controls/combo_box.h"

namespace ui {
namespace {

enum NameText {
  kExistsInTemplate = 14607,
  kNameExists = 14608,
  kElementExists = 14609,
  kAddCaption = 14627,
  kCopyCaption = 14628,
  kInsertName = 15330,
};

}  // namespace

RyAddOrCopyElementDialog::RyAddOrCopyElementDialog(const EditContext& context, const Lists& lists,
                                                   int caption, DialogId id, Text name)
    : KlBADialog(context.dialog, context.textOf(caption, lists.own.getElementType()), id,
                 {.help = true}),
      editing_(context),
      lists_(lists),
      name_(std::move(name)) {}

bool RyAddOrCopyElementDialog::refuse(int textId) const {
  return editing_.refuse(textId, lists_.own.getElementType(), {name_});
}

bool RyAddOrCopyElementDialog::isNewName() const {
  if (name_.empty()) return refuse(kInsertName);
  if (lists_.own.isNameInUse(name_)) return refuse(kNameExists);
  return !lists_.templates.isNameInUse(name_) ||
         editing_.ask(kExistsInTemplate, lists_.own.getElementType(), {name_});
}

RyCopyDialog::RyCopyDialog(const EditContext& context, const Lists& lists, Text source, Text name)
    : RyAddOrCopyElementDialog(context, lists, kCopyCaption, DialogId::copyElement,
                               std::move(name)),
      source_(std::move(source)) {}

Layout RyCopyDialog::content() {
  return form({{u"&from:", edit(anyText(value(source_)), {.characters = 40, .readOnly = true})},
               {u"&to:", edit(anyText(value(name_)), {.characters = 40})}});
}

std::vector<Layout> RyCopyDialog::buttons() {
  std::vector<Layout> all = RyAddOrCopyElementDialog::buttons();
  all.front().control()->caption = u"&Copy";
  return all;
}

// The first template that is not in the list is offered.
RyAddElementDialog::RyAddElementDialog(const EditContext& context, const Lists& lists, Text name)
    : RyAddOrCopyElementDialog(context, lists, kAddCaption, DialogId::addElement, std::move(name)) {
  const auto unused = std::ranges::find_if(lists.templates, [&](const auto& element) {
    return !lists.own.isNameInUse(element->getName());
  });
  if (unused != lists.templates.end()) {
    template_ = static_cast<int>(unused - lists.templates.begin());
  }
  isNew_ = template_ < 0;
}

const app::RyAttribute* RyAddElementDialog::getTemplate() const {
  return isNew_
             ? nullptr
             : static_cast<const app::RyAttribute*>(lists_.templates.getObjectByIndex(template_));
}

Layout RyAddElementDialog::content() {
  std::vector<Choice<int>> templates;
  for (const auto& element : lists_.templates) {
    templates.push_back({element->getName(), static_cast<int>(templates.size())});
  }
  return column(radios(value(isNew_), {u"From the &template", u"&New"}),
                form({{u"T&emplate:", combo(value(template_), templates).enabledIf([this] {
                         return isNew_ == 0;
                       })},
                      {u"N&ame:", edit(anyText(value(name_)), {.characters = 40}).enabledIf([this] {
                         return isNew_ != 0;
                       })}}));
}

bool RyAddElementDialog::commit() {
  if (isNew_) return isNewName();
  const app::RyAttribute* const chosen = getTemplate();
  if (!chosen) return refuse(kInsertName);
  name_ = chosen->getName();
  return !lists_.own.isNameInUse(name_) || refuse(kElementExists);
}

}  // namespace ui
