/*
 * Loads the stored elements of one kind into a detached list, marks which elements of a working
 * list are kept in the file too, and writes marked ones back where they differ. Stored elements
 * are found by name, but marks are held by address. So a mark has to be passed on with `replaced`
 * when another object takes an element's place.
 */
#include "ui/elements/base/templates.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/files/dir_manager.h"
#include "app/base/texts/number_text.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/setting.h"

namespace ui {

using app::RyAttribute;
using app::RyHandler;

namespace {

const RyAttribute& asAttribute(const app::KlBAListItemObject& element) {
  return static_cast<const RyAttribute&>(element);
}

}  // namespace

// Only the type, name and limit are copied. Elements are still made through the other list, which
// therefore has to outlive this one.
DetachedList::DetachedList(const RyHandler& like)
    : RyHandler({.type = like.getElementType(),
                 .baseName = like.getSectionBaseName(),
                 .limit = like.getMaximumElementCount()},
                nullptr),
      like_(like) {}

std::unique_ptr<DetachedList> DetachedList::copyOf(const RyHandler& source) {
  auto copy = std::make_unique<DetachedList>(source);
  for (const auto& element : source.getElementList()) {
    copy->addElement(copy->cloneElement(asAttribute(*element)));
  }
  return copy;
}

Templates::Templates(Text file, const RyHandler& list) : file_(std::move(file)), templates_(list) {
  app::KlBAIniFile ini(file_);
  templates_.readSettings(ini);
  for (const auto& element : list.getElementList()) {
    const RyAttribute* const stored = find(element->getName());
    // A shared name isn't enough for a mark. Otherwise `write` would overwrite a stored element
    // that merely has the same name with different settings.
    if (stored && stored->isEqual(*element)) setTemplate(asAttribute(*element), true);
  }
}

std::unique_ptr<Templates> Templates::open(const EditContext& context, const RyHandler& list) {
  const Text inUse =
      context.holder().getMasterSettingsData().getStringValue(app::SettingId::componentsInUse);
  const Text& file = context.holder().getConfigurationName();
  const bool isInUse = app::KlBATool::evaluateYesString(inUse);
  if (!isInUse || !app::KlBADirManager::checkFileExistence(file)) return nullptr;
  // The constructor is private, so `make_unique` couldn't call it.
  return std::unique_ptr<Templates>(new Templates(file, list));
}

const RyAttribute* Templates::find(app::TextView name) const {
  return static_cast<const RyAttribute*>(elements().getObjectByName(name, app::Match::ignoreCase));
}

void Templates::setTemplate(const RyAttribute& element, bool isTemplate) {
  isTemplate ? void(kept_.insert(&element)) : void(kept_.erase(&element));
}

void Templates::replaced(const RyAttribute& element, const RyAttribute& by) {
  // An element without a mark passes none on.
  if (kept_.erase(&element) > 0) kept_.insert(&by);
}

bool Templates::isWritten(const RyHandler& list) const {
  return std::ranges::all_of(list.getElementList(), [this](const auto& element) {
    const RyAttribute* const stored = find(element->getName());
    // Elements without a mark need nothing in the file, so a list without marks counts as written.
    return !kept_.contains(&asAttribute(*element)) ||
           (stored && stored->hasSameSettings(asAttribute(*element)));
  });
}

void Templates::write(const RyHandler& list) {
  app::KlBAIniFile ini(file_);
  for (const auto& listed : list.getElementList()) {
    const RyAttribute& element = asAttribute(*listed);
    const RyAttribute* const stored = find(element.getName());
    if (!isTemplate(element) || (stored && stored->hasSameSettings(element))) continue;
    std::unique_ptr<RyAttribute> copy = templates_.cloneElement(element);
    // The clone brings the section name of its own list. It takes that of the stored element
    // instead, and has to do so before `replaceElement` puts it in that one's place.
    copy->setSectionName(stored ? stored->getSectionName() : app::Text());  // of this file
    templates_.writeElement(
        ini, stored ? templates_.replaceElement(const_cast<RyAttribute&>(*stored), std::move(copy))
                    : templates_.addElement(std::move(copy)));
  }
}

}  // namespace ui
