/*
 * Turns a refused call into a thrown exception whose message comes from a numbered resource text.
 * A call site names the exception type; refuse looks up its number in kTextOf, fills the places of
 * the text and hands the result to refuseWith, which throws. refuseNaming takes the same way but
 * sets a subject in brackets behind the text. The check functions at the end return silently for a
 * good value and otherwise go through these helpers, so code after a check can rely on the value.
 */
#pragma once

#include <climits>
#include <initializer_list>

#include "app/base/texts/resource_text.h"
#include "gantt/exceptions.h"

// How a call is refused:
//
//   refuse<YcOutOfRangeException>();
//   refuse<YcIndexOutOfRangeException>({toText(index)});
//   refuseNaming<YcElementDoesNotExistException>(name);
namespace gantt::detail {

// The number of the text that an exception carries.
template <class Exception>
inline constexpr int kTextOf = [] {
  // The condition depends on Exception, so it is judged only when this general form is
  // instantiated, that is for a type without an entry in the table below. Such a type fails to
  // compile instead of carrying text 0. It can still be thrown with a finished message through
  // refuseWith.
  static_assert(sizeof(Exception) == 0, "use refuseWith");
  return 0;
}();

// Each use is an explicit specialization, which replaces the general initializer and with it the
// static_assert. It has to come before any use of kTextOf for the same type. The macro is
// undefined again after the table, so it doesn't reach the files that include this one.
#define GANTT_TEXT_OF(Exception, id) \
  template <>                        \
  inline constexpr int kTextOf<Exception> = id
GANTT_TEXT_OF(YcObjectDisposedException, 18438);
GANTT_TEXT_OF(YcOutOfScopeException, 18378);
GANTT_TEXT_OF(YcFormatOutOfScopeException, 18386);
GANTT_TEXT_OF(YcFilterOutOfScopeException, 18385);
GANTT_TEXT_OF(YcReadOnlyException, 18351);
GANTT_TEXT_OF(YcNotYetImplementedException, 18218);
GANTT_TEXT_OF(YcOnlyAvailableForInitializingException, 18331);
GANTT_TEXT_OF(YcEventSecurityCheckException, 18353);
GANTT_TEXT_OF(YcNullReferenceException, 18397);
GANTT_TEXT_OF(YcOutOfRangeException, 18225);
GANTT_TEXT_OF(YcIndexOutOfRangeException, 18349);
GANTT_TEXT_OF(YcTableIndexOutOfRangeException, 18154);
GANTT_TEXT_OF(YcColumnNoOutOfRangeException, 18155);
GANTT_TEXT_OF(YcHorAlignmentOutOfRangeException, 18224);
GANTT_TEXT_OF(YcVerAlignmentOutOfRangeException, 18223);
GANTT_TEXT_OF(YcDataTableFieldTypeOutOfRangeException, 18412);
GANTT_TEXT_OF(YcDefFieldTypeOutOfRangeException, 18260);
GANTT_TEXT_OF(YcIllegalCharsFoundException, 18379);
GANTT_TEXT_OF(YcNoValidDateFormatException, 18311);
GANTT_TEXT_OF(YcInvalidGridUnitException, 18161);
GANTT_TEXT_OF(YcInvalidSectionBasicUnitException, 18160);
GANTT_TEXT_OF(YcInvalidRibbonTypeException, 18159);
GANTT_TEXT_OF(YcInvalidRibbonPositionException, 18163);
GANTT_TEXT_OF(YcInvalidTickPositionException, 18164);
GANTT_TEXT_OF(YcInvalidUnitSeparationException, 18165);
GANTT_TEXT_OF(YcInvalidTextAlignmentException, 18166);
GANTT_TEXT_OF(YcInvalidObserveDSTException, 18167);
GANTT_TEXT_OF(YcInvalidOverlapLayerTypeException, 18419);
GANTT_TEXT_OF(YcInvalidFieldTypeException, 18377);
GANTT_TEXT_OF(YcElementNameException, 18356);
GANTT_TEXT_OF(YcElementExistsException, 18357);
GANTT_TEXT_OF(YcElementDoesNotExistException, 18358);
GANTT_TEXT_OF(YcElementCreationException, 18359);
GANTT_TEXT_OF(YcSpecificationFormatException, 18360);
GANTT_TEXT_OF(YcSpecificationChecksumException, 18361);
GANTT_TEXT_OF(YcSpecificationContentsException, 18362);
// A different type from YcElementDoesNotExistException, and with a different number: 14643 here,
// 18358 there. Swapping one for the other changes both what a caller can catch and the message it
// gets.
GANTT_TEXT_OF(YcElementNotExistsException, 14643);
GANTT_TEXT_OF(YcElementEmptyNameNotAllowedException, 14605);
GANTT_TEXT_OF(YcElementNameAlreadyInSpecificationException, 14608);
GANTT_TEXT_OF(YcElementCannotBeDeletedException, 14640);
GANTT_TEXT_OF(YcElementCannotBeDeletedNorRenamedException, 14616);
GANTT_TEXT_OF(YcStandardElementCannotBeDeletedException, 14612);
GANTT_TEXT_OF(YcElementCannotBeStandardException, 18394);
GANTT_TEXT_OF(YcSecondElementCannotBeStandardException, 18395);
GANTT_TEXT_OF(YcRefElementEqualToElementException, 18396);
GANTT_TEXT_OF(YcMaxCountReachedException, 14639);
GANTT_TEXT_OF(YcElementTypeCannotBeChangedException, 14644);
GANTT_TEXT_OF(YcInvalidElementSubTypeException, 18393);
GANTT_TEXT_OF(YcInvalidCalendarTypeException, 18391);
GANTT_TEXT_OF(YcInvalidMapTypeException, 18376);
GANTT_TEXT_OF(YcInvalidFilterTypeException, 18387);
GANTT_TEXT_OF(YcFormatNameDoesNotExistException, 18222);
GANTT_TEXT_OF(YcLastFieldCannotBeRemovedException, 18384);
GANTT_TEXT_OF(YcNextWithoutFirstOnCollectionException, 18383);
GANTT_TEXT_OF(YcThisSelectionNotAllowedForGroupsException, 18315);
GANTT_TEXT_OF(YcAlreadyExistingDataException, 18411);
GANTT_TEXT_OF(YcDataTableFieldFromWrongDataTableUsedException, 18332);
GANTT_TEXT_OF(YcPrimaryKeyCannotBeChangedException, 15803);
GANTT_TEXT_OF(YcNoFurtherPrimaryKeyAllowedException, 15806);
GANTT_TEXT_OF(YcMultiplePrimaryKeysSpecifiedYetException, 15807);
GANTT_TEXT_OF(YcOwnPrimaryKeyCannotBeUsedException, 15804);
GANTT_TEXT_OF(YcSpecifiedFieldIsNotPrimaryKeyException, 15805);
GANTT_TEXT_OF(YcRelationshipGeneratesCircleException, 15802);
GANTT_TEXT_OF(YcPrimaryKeyNotUniqueException, 18414);
GANTT_TEXT_OF(YcPrimaryKeyIsEmptyException, 18415);
GANTT_TEXT_OF(YcPrimaryKeyDefinitionMissingException, 18416);
GANTT_TEXT_OF(YcIDHandlingNotEnabledException, 18418);
GANTT_TEXT_OF(YcDataStructureNotSupportedException, 18407);
GANTT_TEXT_OF(YcFilterInvalidException, 18389);
GANTT_TEXT_OF(YcFilterDataDefTableNotChangeableException, 18388);
GANTT_TEXT_OF(YcInvalidObjectForFilterEvaluationException, 18437);
GANTT_TEXT_OF(YcSubConditionSyntaxException, 18382);
GANTT_TEXT_OF(YcSchedulingNotEnabledException, 18429);
GANTT_TEXT_OF(YcResourceSchedulingConcurrencyForbiddenException, 18406);
GANTT_TEXT_OF(YcResourceSchedulingCyclicStructureException, 18403);
GANTT_TEXT_OF(YcResourceSchedulingDLLNotFoundException, 18401);
GANTT_TEXT_OF(YcResourceSchedulingWrongDLLVersionException, 18402);
GANTT_TEXT_OF(YcResourceSchedulingDataFieldIndexNotSetException, 18404);
GANTT_TEXT_OF(YcResourceSchedulingDataFieldIndexOutOfRangeException, 18405);
GANTT_TEXT_OF(YcResourceSchedulingDataTableNotFoundException, 18408);
GANTT_TEXT_OF(YcResourceSchedulingGroupResourceDataTableNotDeclaredException, 18436);
GANTT_TEXT_OF(YcResourceSchedulingNotAvailableForTimingResourcesException, 18417);
GANTT_TEXT_OF(YcExportGraphicsWriteException, 18399);
#undef GANTT_TEXT_OF

template <class Exception>
[[noreturn]] void refuseWith(app::TextView message) {
  // Messages are put together as app texts and become UTF-8 only here, so the other helpers
  // needn't convert anything.
  throw Exception(app::toUtf8(message));
}

// The values fill the places of the exception's text.
template <class Exception>
[[noreturn]] void refuse(std::initializer_list<app::TextView> values = {}) {
  // For example, refuse<YcIndexOutOfRangeException>({toText(7)}) formats text 18349 with "7" as
  // its one value.
  refuseWith<Exception>(app::formatText(kTextOf<Exception>, values));
}

// Tells after the exception's text what it is about.
template <class Exception>
[[noreturn]] void refuseNaming(app::TextView subject) {
  // Formatted in two steps: first the exception's own text, without values, then that text and the
  // subject together. The subject goes in as a value and not as part of the pattern. With the text
  // "Not found" and the subject "Box 1" the message is "Not found (Box 1)".
  refuseWith<Exception>(
      app::formatText(u"%s (%s)", {app::formatText(kTextOf<Exception>, {}), subject}));
}

// For a condition that the caller has worked out itself. The message is then text 18225 alone and
// doesn't say which value was wrong.
inline void checkRange(bool isWithin) {
  if (!isWithin) refuse<YcOutOfRangeException>();
}

// The reason is told behind the exception's text.
inline void checkRange(bool isWithin, app::TextView reason) {
  if (!isWithin) refuseNaming<YcOutOfRangeException>(reason);
}

// For a number, the refusal tells the limit that it has passed.
inline void checkRange(int value, int least, int most = INT_MAX) {
  // Both limits are allowed values themselves. checkRange(0, 1, 1000) ends its message with "(0 is
  // below 1)", and checkRange(1001, 1, 1000) with "(1001 is above 1000)".
  const auto refuseAs = [&](app::TextView pattern, int limit) {
    refuseNaming<YcOutOfRangeException>(
        app::formatText(pattern, {app::toText(value), app::toText(limit)}));
  };
  if (value < least) refuseAs(u"%s is below %s", least);
  // Without a third argument most is INT_MAX, which no int exceeds, so only the lower limit
  // counts.
  if (value > most) refuseAs(u"%s is above %s", most);
}

// Both first and last are valid indexes. For an empty list a caller passes 0 and count - 1 = -1,
// which refuses every index: 0 lies above -1, and anything lower lies below 0.
inline void checkIndex(int index, int first, int last) {
  if (index < first || index > last) refuse<YcIndexOutOfRangeException>({app::toText(index)});
}

}  // namespace gantt::detail
