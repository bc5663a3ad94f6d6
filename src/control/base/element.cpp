/*
 * Named elements and their lists are renamed, ordered, added, copied and removed here on behalf of
 * the public classes. An ElementList finds or makes an attribute in its handler and wraps it
 * through its binder, so that a derived list can supply its own kind of binding. Changes follow
 * one pattern: all checks that can refuse come first, then the handler is changed and told so by
 * noteChange. Reordering and removing also bring the chart up to date, whereas added elements wait
 * for update.
 */
#include "control/base/element.h"

#include "app/base/texts/resource_list.h"
#include "app/elements/portable_text.h"
#include "app/elements/references.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/views/bar_view.h"

namespace gantt::detail {
namespace {

// Each refusal throws, so no case runs into the next. The throw at the end is for a status that
// none of the cases covers.
void checkPortableStatus(PortableStatus status) {
  switch (status) {
    case PortableStatus::done:
      return;
    case PortableStatus::noName:
      refuse<YcElementNameException>();
    case PortableStatus::nameInUse:
      refuse<YcElementExistsException>();
    case PortableStatus::noSuchElement:
      refuse<YcElementDoesNotExistException>();
    case PortableStatus::notCreated:
      refuse<YcElementCreationException>();
    case PortableStatus::notAnElementText:
      refuse<YcSpecificationFormatException>();
    case PortableStatus::wrongChecksum:
      refuse<YcSpecificationChecksumException>();
    case PortableStatus::wrongKind:
      refuse<YcSpecificationContentsException>();
  }
  throw YcElementSpecificationBaseException();
}

// The configuration keeps each name on a line.
void checkLetters(TextView name) {
  if (name.find_first_of(u"\r\n") != name.npos) refuse<YcIllegalCharsFoundException>();
}

RyAttribute* attributeAt(RyHandler& handler, int index) {
  // The cast is unchecked: the list of a handler must hold nothing but attributes.
  return static_cast<RyAttribute*>(handler.getElementList().getObjectByIndex(index));
}

}  // namespace

Text elementText(ActXBaseControl& control, int textId, ElementType type, TextView value) {
  const KlBAListItemObList& words = control.holder().getOrCreateKeywordReplacementsList(type);
  return formatText(KlBATool::loadStringWithKeywordReplacements(textId, &words), {value});
}

std::string getElementName(const Handle& element) {
  // Once the element is removed its name reads as empty, unless the binding says that it does not
  // outlast its element.
  return toUtf8(
      readElement(element, Text(), [](ElementBinding& it) { return it.object().getName(); }));
}

// One element

bool ElementBinding::isUsed() const {
  KlBAElementUsageCheckAndBreakDescriptor usage;
  usage.elementType = object().getElementType();
  usage.name = object().getName();
  // An element in a list of its owner is identified by both names, since its own may occur under
  // other owners too.
  if (owner()) usage.ownerName = owner()->getName();
  handleRefElementUsage(project(), usage);
  return usage.hit;
}

void ElementBinding::rename(TextView name) {
  const ElementType type = object().getElementType();
  // Must come first: the element's own name is in use in its list, so setting it again would
  // otherwise be refused. It also lets a used or fixed element be given the name it has.
  if (name == object().getName()) return;
  if (name.empty()) refuseElement<YcElementEmptyNameNotAllowedException>(control(), type);
  checkLetters(name);
  if (handler() && handler()->getElementList().isNameInUse(name)) {
    refuseElement<YcElementNameAlreadyInSpecificationException>(control(), type, name);
  }
  if (handler() && handler()->isNameFixed(object().getName())) {
    refuseWith<YcElementCannotBeDeletedNorRenamedException>(formatText(
        u"\"%1\" keeps its name, since new elements refer to it.", {object().getName()}));
  }
  if (isUsed()) {
    // Read directly after isUsed, because it is the message of the last error; a call in between
    // could replace it.
    refuseWith<YcElementCannotBeDeletedNorRenamedException>(
        control().holder().getLastErrorMessageString());
  }
  object().setName(name);
  object().setModified(true);
}

Text ElementBinding::getSpecification() const {
  // The text is made by looking the name up in the handler, so an element without one has no
  // specification.
  if (!handler()) refuse<YcElementDoesNotExistException>();
  const ExportedElement exported = getElementAsText(*handler(), object().getName());
  checkPortableStatus(exported.status);
  return exported.text;
}

// Goes by swaps of neighbours, so that the other elements keep their order. From 3 to 1 it swaps 3
// with 2, then 2 with 1. The caller has to make sure that there is a handler.
void ElementBinding::moveTo(int index) const {
  KlBAListItemObList& list = handler()->getElementList();
  for (int at = handler()->indexOf(object()); at != index;) {
    const int next = at < index ? at + 1 : at - 1;
    list.swapObjects(std::exchange(at, next), next);
  }
}

void ElementBinding::putInOrderAfter(TextView name) {
  if (!handler()) refuse<YcElementDoesNotExistException>();
  RyHandler& list = *handler();
  const int own = list.indexOf(object());
  if (name.empty()) {
    if (!object().isElementActive()) refuse<YcElementCannotBeStandardException>();
    // Has to happen before the move, while the former first element is still at index 0.
    if (own > 0) object().completeFromElement(*attributeAt(list, 0));
    moveTo(0);
  } else {
    const int other = list.getElementList().getIndexByName(name, Match::exact);
    if (other < 0) refuseNaming<YcElementDoesNotExistException>(name);
    if (other == own) refuse<YcRefElementEqualToElementException>();
    // Moving the first element away makes the second one the standard, so that must be active and
    // is completed from the first beforehand. It exists, since the named element was found and is
    // not this one.
    if (RyAttribute* const second = own == 0 ? attributeAt(list, 1) : nullptr) {
      if (!second->isElementActive()) refuse<YcSecondElementCannotBeStandardException>();
      second->completeFromElement(object());
    }
    // An element that comes from above shifts the named one up by one place. With own 1 and other
    // 3 it goes to 3, and the named one ends at 2. With own 4 and other 1 nothing before it
    // shifts, and it goes to 2.
    moveTo(other < own ? other + 1 : other);
  }
  list.noteChange();
  list.applyToChart(chart());
}

// A list

ElementList::Binder ElementList::binder() const {
  // Handler and owner are captured as watched references instead of through this list, so the
  // function can be called after the list's binding is gone.
  return [handler = Watched(&object()), owner = owner_](ActXBaseControl& control,
                                                        RyAttribute& element) {
    return std::make_shared<ElementBinding>(control, element, handler.get(), owner.get());
  };
}

ElementList::Element ElementList::bind(RyAttribute* element) const {
  return element ? binder()(control(), *element) : nullptr;
}

int ElementList::count() const {
  const KlBAListItemObList& list = object().getElementList();
  return subType_ == kNoSubType ? object().size() : list.getCountByElementSubType(subType_);
}

int ElementList::select(int subType) {
  subType_ = subType;
  // A walk under way has collected its elements by the former subtype, so it is dropped.
  cursor_ = nullptr;
  return count();
}

// The elements are collected beforehand, so adding or removing some during the walk does not upset
// its order. They are watched, since one may be deleted before its turn. getNextElement moves the
// index on by itself.
std::shared_ptr<Walk> ElementList::beginWalk() {
  std::vector<Watched<RyAttribute>> elements;
  int index = 0;
  while (RyAttribute* const element = object().getNextElement(index, subType_)) {
    elements.emplace_back(element);
  }
  return walkOver(control(), std::move(elements), binder());
}

RyAttribute* ElementList::find(TextView name) const {
  return static_cast<RyAttribute*>(object().getElementList().getObjectByName(name, Match::exact));
}

RyAttribute& ElementList::findOrRefuse(TextView name) const {
  const ElementType type = object().getElementType();
  if (name.empty()) refuseElement<YcElementEmptyNameNotAllowedException>(control(), type);
  RyAttribute* const element = find(name);
  if (!element) refuseElement<YcElementNotExistsException>(control(), type, name);
  return *element;
}

ElementList::Element ElementList::byName(TextView name) const { return bind(find(name)); }
ElementList::Element ElementList::byIndex(int index) const {
  return bind(attributeAt(object(), index));
}
ElementList::Element ElementList::getActive() const { return byName(activeName()); }

void ElementList::setActive(const Handle& element) {
  if (isNone(element)) return;
  // An element of another list stands for the one of the same name in this list, and is refused if
  // there is none.
  RyAttribute* const own =
      find(static_cast<ElementBinding&>(*liveBindingOf(element)).object().getName());
  if (!own) refuse<YcElementDoesNotExistException>();
  // Choosing the active element again skips activate, but the rows are still updated.
  if (own->getName() != activeName()) activate(*own);
  control().view().handlePaneUpdate(PaneUpdate::rows);
}

void ElementList::checkRoom() const {
  checkAdding();
  const int most = maximumCount();
  // With a limit of 10, a list of 9 takes one more and a list of 10 refuses.
  if (most != RyHandler::kNoLimit && object().size() >= most) {
    refuseElement<YcMaxCountReachedException>(control(), object().getElementType(), toText(most));
  }
}

void ElementList::checkNewName(TextView name) const {
  const ElementType type = object().getElementType();
  if (name.empty()) refuseElement<YcElementEmptyNameNotAllowedException>(control(), type);
  checkLetters(name);
  if (find(name))
    refuseElement<YcElementNameAlreadyInSpecificationException>(control(), type, name);
}

// The hook runs when the element is already in its handler, and before the change is noted, so
// what it sets belongs to the same change.
ElementList::Element ElementList::added(RyAttribute& element, Origin origin) {
  elementAdded(element, origin);
  object().noteChange();
  return bind(&element);
}

ElementList::Element ElementList::add(TextView name) {
  checkRoom();
  checkNewName(name);
  // The element is made outside of the list, so a failure here leaves the list as it was.
  std::unique_ptr<RyAttribute> element = object().newElementWithDefaults(name, defaultSubType());
  if (!element) refuse<YcElementCreationException>();
  return added(object().addElement(std::move(element)), Origin::defaults);
}

ElementList::Element ElementList::copy(TextView source, TextView name) {
  checkRoom();
  // Settles which refusal wins: an empty new name is told before a missing source, but a missing
  // source before a new name that is in use.
  if (name.empty()) checkNewName(name);
  const RyAttribute& original = findOrRefuse(source);
  checkNewName(name);
  std::unique_ptr<RyAttribute> element = object().cloneElementNamed(original, name);
  if (!element) refuse<YcElementCreationException>();
  element->setIDString({});  // the copy of the standard element is none
  return added(object().addElement(std::move(element)), Origin::copy);
}

ElementList::Element ElementList::addBySpecification(TextView specification) {
  checkRoom();
  // This is given the handler and puts the element there itself, so no addElement follows. The
  // name is in the text, and a clash comes back as a status.
  const ImportedElement imported = createElementFromText(object(), specification);
  checkPortableStatus(imported.status);
  return added(*imported.element, Origin::specification);
}

bool ElementList::isStandardElement(const RyAttribute& element) const {
  return element.getIDString() == kStandardId || object().isEssentialElement(element.getName());
}

// Answers true or throws. All refusals come before the first change, so a refused element stays
// whole.
bool ElementList::remove(TextView name) {
  const ElementType type = object().getElementType();
  RyAttribute& element = findOrRefuse(name);
  // Asked through a binding, so that a derived one can have its own notion of being used.
  if (name == activeName() || bind(&element)->isUsed()) {
    refuseElement<YcElementCannotBeDeletedException>(control(), type, name);
  }
  if (isStandardElement(element)) {
    refuseElement<YcStandardElementCannotBeDeletedException>(control(), type);
  }
  checkRemoving(element);
  // The chart has to let go of the element while it still exists; after deleteElement the
  // reference must not be used.
  object().releaseChartObjects(element, chart());
  object().deleteElement(element);
  object().noteChange();
  object().updateChart(chart());
  control().view().handlePaneUpdate(PaneUpdate::rows);
  return true;
}

void ElementList::update() {
  // The chart takes the elements over first, so that the rows are updated from their new state.
  object().applyToChart(chart());
  control().view().handlePaneUpdate(PaneUpdate::rows);
}

}  // namespace gantt::detail
