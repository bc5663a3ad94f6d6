/*
 * Builds ready-made table columns for lists of elements, each joining a way to read a value with
 * the checks that guard a change. The check runs first and its result decides whether the new
 * value may be set. The columns keep references to the list helper, and storageColumn to its
 * templates too, so both must outlive them.
 */
#include "ui/elements/base/usual_columns.h"

#include "app/base/messenger.h"
#include "app/base/texts/number_text.h"
#include "ui/elements/base/templates.h"

namespace ui {
namespace {

using app::RyAttribute;
using AnyColumn = Column<RyAttribute>;

enum ColumnText {
  kOverwritesTemplate = 14606,
  kUsedKeepsType = 14644,
  kMayLoseSettings = 14645,
};

}  // namespace

AnyColumn nameColumn(RyEditorHelper& list) {
  const auto name = [](RyAttribute& element) -> Value<Text> {
    // The setter stays empty because a new name is written through renameElement below, whose
    // result is the answer to the edit.
    return {[&element] { return element.getName(); }, {}};
  };
  return AnyColumn::edit(u"Name", name)
      .setBy([&list](RyAttribute& element, const CellContent& to) {
        return list.renameElement(element, std::get<Text>(to));
      })
      .editableIf([&list](RyAttribute& element) { return list.canEditName(element); })
      .width(150);
}

AnyColumn indexColumn(RyEditorHelper& list) {
  return AnyColumn::shown(u"Index", [&list](RyAttribute& element) {
    return app::toText(list.list()->indexOf(element));
  });
}

AnyColumn typeColumn(RyEditorHelper& list, Choices<int> types, TypeChange change) {
  const auto type = [](RyAttribute& element) -> Value<int> {
    return {[&element] { return element.getElementSubType(); },
            [&element](int to) { element.setElementSubType(to); }};
  };
  // The order matters: picking the present type passes silently, a used element is refused before
  // any question, and only then is the user asked about lost settings.
  const auto mayChange = [&list, change](RyAttribute& element, const CellContent& to) {
    const EditContext& context = list.context();
    const app::ElementType kind = list.kind().type;
    if (std::get<int>(to) == element.getElementSubType()) return true;
    if (!list.context().findUser(element, list.getOwner()).empty()) {
      return context.refuse(kUsedKeepsType, kind, {element.getName()});
    }
    // Without a losesSettings function nothing counts as lost, so the change passes unasked.
    const bool loses = change.losesSettings && change.losesSettings(element);
    return !loses || context.ask(kMayLoseSettings, kind, {element.getName()});
  };
  AnyColumn column =
      AnyColumn::choice(u"Type", type, std::move(types)).allowedIf(mayChange).width(130);
  return change.afterwards ? column.onChange(change.afterwards) : column;
}

AnyColumn referenceColumn(RyEditorHelper& list, TextView heading, app::ElementType type,
                          SlotItem at) {
  // The list cell and the button get the same text(at), so both work on one slot. The added choice
  // stands for an empty name.
  EditContext& context = list.context();
  return AnyColumn::choice(heading, text(at), context.names(type).with(u"<not specified>", {}))
      .button(context.chooser<RyAttribute>(type, text(at)))
      .width(130);
}

AnyColumn updateBehaviorColumn(RyEditorHelper& list, SlotItem at) {
  return referenceColumn(list, u"Update behavior", app::ElementType::updateBehavior, at);
}

AnyColumn storageColumn(RyEditorHelper& list) {
  // Dereferenced at once, so the list must have templates.
  Templates& templates = *list.templates();
  const auto isTemplate = [&templates](RyAttribute& element) -> Value<bool> {
    return {[&] { return templates.isTemplate(element); },
            [&](bool to) { templates.setTemplate(element, to); }};
  };
  // Asks only when an element is to become a template and its name is already found among the
  // templates. Going back to local passes at once.
  const auto mayOverwrite = [&list, &templates](RyAttribute& element, const CellContent& to) {
    return !std::get<bool>(to) || !templates.find(element.getName()) ||
           list.context().ask(kOverwritesTemplate, list.kind().type, {element.getName()});
  };
  return AnyColumn::choice(u"Storage", isTemplate,
                           Choices<bool>({{Text(u"local"), false}, {Text(u"Template"), true}}))
      .allowedIf(mayOverwrite);
}

}  // namespace ui
