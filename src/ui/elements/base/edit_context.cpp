/*
 * Keeps the names and uses of elements consistent while dialogs work on copies of them. A rename
 * reaches the working copies at once; where it is noted, replayRenames() carries it later to the
 * document and to the outer contexts. A search for users goes the same way, from the copies
 * outwards, and changes to the original's name once it leaves this context. What lists have
 * offered is recorded in offered_, so that followRenames() and followProgram() can bring into the
 * copies what the program has renamed or removed in the meantime.
 */
#include "ui/elements/base/edit_context.h"

#include <algorithm>
#include <span>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/boxes/object_container.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/texts/resource_list.h"
#include "app/calendars/calendar.h"
#include "app/calendars/calendar_handler.h"
#include "app/data/data_table_handler.h"
#include "app/elements/references.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/global_data.h"
#include "app/settings/interaction/update_behaviors.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/show_dialog.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyAttribute;
using app::RyBarChart;
using app::RyHandler;

}  // namespace

// Hierarchies and grouping levels share one handler, and calendar profiles are those of the global
// calendar only. Types without a case of their own are looked up among the formats and highlights.
// That result, like the histogram handler, arrives as a pointer and may be null.
RyHandler* handlerOf(RyBarChart& chart, ElementType type) {
  app::RyMultiProject& project = chart.getProject();
  switch (type) {
    case ElementType::layer:
      return &chart.getLayerHandler();
    case ElementType::calendar:
      return &project.getCalendarHandler();
    case ElementType::calendarProfile:
      return &project.getCalendarHandler().getGlobalCalendar().getProfileHandler();
    case ElementType::timeScale:
      return &chart.getTimeScaleHandler();
    case ElementType::table:
      return &chart.getTableHandler();
    case ElementType::map:
      return &project.getMapHandler();
    case ElementType::dateLine:
      return &chart.getDateLineHandler();
    case ElementType::filter:
      return &project.getFilterHandler();
    case ElementType::box:
      return &project.getObjectContainerHandler();
    case ElementType::linkAppearance:
      return &chart.getLinkAppearanceHandler();
    case ElementType::histogram:
      return chart.getHistogramHandler();
    case ElementType::hierarchy:
    case ElementType::groupingLevel:
      return &chart.getGroupHandler();
    case ElementType::dataTable:
      return &project.getDataTableHandler();
    case ElementType::updateBehavior:
      return &project.getUpdateBehaviorHandler();
    default:
      return project.getFormatsHighlights().getHandler(type);
  }
}

// Texts

app::RyMultiProject& EditContext::project() const { return chart.getProject(); }

Text EditContext::textOf(int textId, ElementType type,
                         std::initializer_list<TextView> values) const {
  // Keywords are replaced in the loaded text before the values go in, so a value, such as an
  // element's name, is not itself searched for keywords.
  return app::formatText(app::KlBATool::loadStringWithKeywordReplacements(
                             textId, &holder().getOrCreateKeywordReplacementsList(type)),
                         values);
}

bool EditContext::refuse(int textId, ElementType type,
                         std::initializer_list<TextView> values) const {
  app::KlBAMessenger::showError(textOf(textId, type, values));
  return false;
}

bool EditContext::ask(int textId, ElementType type, std::initializer_list<TextView> values) const {
  return app::KlBAMessenger::askUser(textOf(textId, type, values));
}

// Names

const app::KlBAListItemObList* EditContext::listOf(ElementType type) const {
  // An open working list hides the one of its handler, so that names are seen as the user has left
  // them and not as the document still has them. Lists of outer contexts are not asked.
  for (const RyEditorHelper* const list : lists_) {
    if (list->kind().type == type) return &list->list()->getElementList();
  }
  const RyHandler* const handler = handlerOf(chart, type);
  return handler ? &handler->getElementList() : nullptr;
}

const app::KlBAListItemObList& EditContext::offer(const app::KlBAListItemObList& list,
                                                  const RyAttribute* owner) {
  // The recorded names have to be current before they are compared with the list. Otherwise an
  // element that the program has renamed would be looked up by its old name and kept as one that
  // has gone.
  followRenames();
  const ElementType type = list.getElementType();
  const Text ownerName = owner ? owner->getName() : Text();
  const ElementType ownerType = owner ? owner->getElementType() : type;
  // Those that have gone may have been chosen before.
  std::erase_if(offered_, [&](const Offered& former) {
    return former.type == type && former.owner == ownerName &&
           list.getObjectByName(former.name, app::Match::exact);
  });
  // With "A" and "B" recorded and a list that now has "A" and "C", the old "A" was dropped above,
  // and "A" and "C" are added here. "B" stays recorded, since a copy may still name it.
  for (const auto& element : list) {
    offered_.push_back(
        {static_cast<RyAttribute*>(element.get()), type, ownerType, ownerName, element->getName()});
  }
  return list;
}

Choices<Text> EditContext::names(ElementType type) {
  // Each call of this function reads the list anew and records what it offers. It holds a pointer
  // to this context, which therefore has to outlive the choices.
  return Choices<Text>([this, type] {
    std::vector<Choice<Text>> all;
    if (const app::KlBAListItemObList* const list = listOf(type)) {
      for (const auto& element : offer(*list))
        all.push_back({element->getName(), element->getName()});
    }
    return all;
  });
}

Choices<Text> EditContext::filterNames(app::TableKind table, Never never) {
  const auto list = [this, table] {
    std::vector<Choice<Text>> all;
    for (const Text& name : fillFilterComboBox(offer(*listOf(ElementType::filter)), table)) {
      all.push_back({name, name});
    }
    return all;
  };
  // A stored kAutomatically gets a readable text here but is not added to the choices, unlike the
  // two values below.
  const Choices<Text> named(list, [](const Text& stored) {
    return stored == app::kAutomatically ? Text(u"<automatically>") : stored;
  });
  const Choices<Text> choices = named.with(u"<always>", Text(app::kAlways));
  return never == Never::offered ? choices.with(u"<never>", Text(app::kNever)) : choices;
}

std::optional<Text> EditContext::administrate(ElementType type, Text& present, int subType) {
  // While the dialog is open, its own context reaches the caller's variable through this pointer
  // and renames it in replayRenames(). The pointer has to be reset before the caller's variable
  // goes out of scope.
  present_ = {type, &present};
  const DialogOutcome outcome = showDialog(dialog, chart, {type, present, subType}, this);
  present_.reset();
  if (outcome.changed) noteCommitted();
  // The name just chosen may be that of an element created in the dialog, so the list is recorded
  // again to have that element watched, too.
  if (const app::KlBAListItemObList* const list = listOf(type)) offer(*list);
  // The comparison is with the name as it may have been changed meanwhile: if "A" was renamed to
  // "B" in the dialog and "B" is chosen, present is "B" as well, and nothing new has been chosen.
  return outcome.chosen == present ? std::nullopt : outcome.chosen;
}

// Users

void EditContext::walkCopies(app::KlBAElementUsageDescriptor& usage, Replaced replaced) const {
  // Answers whether the walk can stop. The element in which the use was found is then added to the
  // path, from which the message about the use is made.
  const auto uses = [&usage](RyAttribute& element) {
    element.handleRefElementUsage(usage);
    if (!isAnswered(usage)) return false;
    usage.path.push_back({element.getElementType(), element.getName()});
    return true;
  };
  // When an element is being edited, its copy speaks for it, so the element itself is skipped.
  // With Replaced::included both are walked, because either may remain in the end.
  const auto isLeftOut = [=, this](const RyAttribute& element) {
    return replaced == Replaced::leftOut &&
           std::ranges::count(copies_, &element, &Edited::element) > 0;
  };
  for (const Edited& edited : copies_) {  // also of parts, and of copies
    if (!isLeftOut(*edited.copy) && uses(*edited.copy)) return;
  }
  for (const RyEditorHelper* const list : lists_) {
    for (const auto& listed : list->list()->getElementList()) {
      auto& element = static_cast<RyAttribute&>(*listed);
      if (!isLeftOut(element) && uses(element)) return;
    }
  }
}

Text EditContext::findUser(RyAttribute& element, const RyAttribute* owner) {
  // In this context the element goes by its present name, further out by that of its original. If
  // "A" has become "B" here, the copies are searched for "B", and the outer contexts and the
  // document for "A".
  app::KlBAElementUsageCheckAndBreakDescriptor usage;
  usage.elementType = element.getElementType();
  usage.name = element.getName();
  if (owner) usage.ownerName = owner->getName();
  walkCopies(usage);
  if (usage.hit) return holder().describeUse(usage);

  // An element without an original is new in this context, so nothing outside can name it yet.
  RyAttribute* const original = origins.find(element);
  if (!original) return {};
  usage.name = original->getName();
  if (owner) {
    const RyAttribute* const formerOwner = origins.find(const_cast<RyAttribute&>(*owner));
    usage.ownerName = formerOwner ? formerOwner->getName() : Text();
  }
  for (const EditContext* context = outer_; context && !usage.hit; context = context->outer_) {
    context->walkCopies(usage, Replaced::included);
  }
  // The handlers behind this context's lists are passed along as replaced, since their working
  // lists have already been searched and the user may have removed a use there.
  std::vector<const RyHandler*> replaced;
  for (const RyEditorHelper* const list : lists_) replaced.push_back(list->handler());
  const auto askOthers = [&] {
    if (!usage.hit) handleRefElementUsage(project(), usage, /*showMessage=*/false, replaced);
  };
  const bool isField = app::isPartOfDataStructure(usage.elementType);
  isField ? withFieldsByName(project(), askOthers) : askOthers();
  if (!usage.hit) return {};
  // A hit without a path has no user to describe, so the last error message is given instead.
  if (usage.path.empty()) return holder().getLastErrorMessageString();
  // The message has to show the name that the user sees, not the one by which the document was
  // searched.
  usage.name = element.getName();
  return holder().describeUse(usage);
}

namespace {

app::KlBAElementUsageRenameElementDescriptor descriptorOf(const EditContext::Rename& rename) {
  app::KlBAElementUsageRenameElementDescriptor usage;
  usage.elementType = rename.type;
  usage.name = rename.from;
  usage.newName = rename.to;
  usage.ownerName = rename.owner;
  return usage;
}

// The program may have renamed the element while the dialog knew it by its former name.
Text nameInDocument(const EditContext& context, const EditContext::Rename& rename,
                    std::span<const EditContext::Rename> earlier) {
  // A name given by an earlier rename of the same series is already in the document when its turn
  // comes. After "A" to "C", the rename "C" to "D" finds "C" there and needs no translation.
  const auto hasGivenName = [&rename](const EditContext::Rename& other) {
    return other.type == rename.type && other.owner == rename.owner && other.to == rename.from;
  };
  const RyHandler* const handler = handlerOf(context.chart, rename.type);
  if (!handler || !rename.owner.empty() || std::ranges::any_of(earlier, hasGivenName)) {
    return rename.from;
  }
  // If the program has made "B" of "A" while the user made "C" of it, the rename was noted as "A"
  // to "C". The original is found by its former name "A", and the document gets "B" to "C".
  for (const auto& listed : handler->getElementList()) {
    const auto& element = static_cast<const RyAttribute&>(*listed);
    const RyAttribute* const former = context.origins.findFormer(element);
    if (former && former->getName() == rename.from) return element.getName();
  }
  return rename.from;
}

}  // namespace

void EditContext::renameInCopies(const Rename& rename) {
  auto usage = descriptorOf(rename);
  walkCopies(usage);
  // The records have to change along with the copies, or followRenames() would take the user's
  // rename for one by the program and carry it out again.
  for (Offered& offered : offered_) {
    if (offered.type == rename.type && offered.owner == rename.owner && offered.name == rename.from)
      offered.name = rename.to;
    if (offered.ownerType == rename.type && offered.owner == rename.from) offered.owner = rename.to;
  }
}

void EditContext::walkFormers(app::KlBAElementUsageDescriptor& usage) const {
  for (const RyEditorHelper* const list : lists_) list->handleUsageInFormers(usage);
  for (const Edited& edited : copies_) {
    // Copies being edited have their former state outside the lists' snapshots, for instance when
    // they are parts, so it is visited separately.
    RyAttribute* const former = origins.findFormer(*edited.copy);
    if (former && !isAnswered(usage)) former->handleRefElementUsage(usage);
  }
}

// The former states are renamed as well. Otherwise a rename by the program would make an element
// differ from its former state and count as a change by the user.
void EditContext::renameEverywhere(const Rename& rename) const {
  auto usage = descriptorOf(rename);
  walkCopies(usage, Replaced::included);
  walkFormers(usage);
}

void EditContext::followRenames() {
  std::vector<Rename> renames;
  for (Offered& offered : offered_) {
    const RyAttribute* const element = offered.element.get();
    if (!element || element->getName() == offered.name) continue;
    renames.push_back({offered.type, offered.name, element->getName(), offered.owner});
    offered.name = element->getName();
  }
  // By way of names that nothing has, since two may have exchanged theirs.
  const auto between = [](std::size_t index) { return u"\n" + app::toText(int(index)); };
  // If "A" and "B" were exchanged, renaming "A" to "B" directly would mix the users of both, and
  // the next step would turn them all into "A". Here they first become "\n0" and "\n1", and then
  // "B" and "A".
  for (std::size_t i = 0; i < renames.size(); ++i)
    renameEverywhere({renames[i].type, renames[i].from, between(i), renames[i].owner});
  for (std::size_t i = 0; i < renames.size(); ++i)
    renameEverywhere({renames[i].type, between(i), renames[i].to, renames[i].owner});
}

bool EditContext::isStillThere(const Offered& offered) const {
  const RyAttribute* const element = offered.element.get();
  if (element) return !origins.leavesWithOriginal(*element);
  // Another of the same name may have taken its place, after an edit or in a dialog further in.
  const bool isPart = !offered.owner.empty() && offered.owner != app::RyGlobalCalendar::kName;
  // Parts of other owners are taken to be there, as only lists that listOf() can find by type are
  // searched by name.
  const app::KlBAListItemObList* const list = listOf(offered.type);
  return isPart || (list && list->getObjectByName(offered.name, app::Match::exact));
}

bool EditContext::followProgram() {
  constexpr int kDoesNotExist = 14643;
  followRenames();
  const auto gone = std::ranges::stable_partition(
      offered_, [this](const Offered& offered) { return isStillThere(offered); });
  // The range that stable_partition() returns points into offered_, so its entries are copied
  // before they are erased there.
  const std::vector<Offered> missing(gone.begin(), gone.end());
  offered_.erase(gone.begin(), gone.end());
  const Offered* chosen = nullptr;
  for (const Offered& each : missing) {
    const auto& [element, type, ownerType, owner, name] = each;
    app::KlBAElementUsageCheckAndBreakDescriptor present, former;
    present.elementType = former.elementType = type;
    present.name = former.name = name;
    present.ownerName = former.ownerName = owner;
    // Both searches have to come before the renaming below, which empties the name they look for.
    walkCopies(present);
    walkFormers(former);
    renameEverywhere({type, name, {}, owner});
    // A use that is in the copies but not in their former states was chosen by the user. One that
    // was there before is emptied without a message. With several such choices, the last one is
    // reported.
    if (present.hit && !former.hit) chosen = &each;
  }
  return !chosen || refuse(kDoesNotExist, chosen->type, {chosen->name});
}

void EditContext::correctRename(const Rename& rename) {
  const auto isMeant = [&rename](const Rename& noted) {
    return noted.type == rename.type && noted.owner == rename.owner && noted.to == rename.from;
  };
  // The search runs from the newest entry backwards, as the same name may have been given more
  // than once. An element that was never noted, such as a new one, leaves the list as it is.
  const auto noted = std::find_if(renames_.rbegin(), renames_.rend(), isMeant);
  if (noted != renames_.rend()) noted->to = rename.to;
}

void EditContext::replayRenames() {
  // The notes are taken out first, so that a further commit does not repeat them. They are
  // replayed in the order in which they were made, on which chains such as "A" to "B" to "C"
  // depend.
  const std::vector<Rename> renames = std::exchange(renames_, {});
  for (const Rename& rename : renames) {
    auto usage = descriptorOf(rename);
    usage.name = nameInDocument(*this, rename, {renames.data(), &rename});
    handleRefElementUsage(project(), usage);
    // The outer dialogs know the element by the name it had when this one was opened, not by one
    // that the program has given it since.
    usage.name = rename.from;
    for (const EditContext* context = outer_; context; context = context->outer_) {
      context->walkCopies(usage, Replaced::included);
      // With the snapshots renamed too, the outer lists do not take this for a change of their
      // own.
      for (const RyEditorHelper* const list : context->lists_) list->handleUsageInFormers(usage);
      const std::optional<PresentName>& present = context->present_;
      if (present && present->type == rename.type) handleUsageOfName(usage, *present->name);
    }
  }
}

}  // namespace ui
