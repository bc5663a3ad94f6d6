/*
 * Defines the exception types with which calls report a refusal, all stamped out by one macro so
 * that they share the same constructors and behaviour. The code that throws picks the class, and
 * with it the reason a program can test for, and may add a sentence of text for people to read. A
 * program catches one class by its name, or std::runtime_error for the lot, which also takes in
 * standard errors such as std::system_error. Handlers for single classes must stand before one for
 * std::runtime_error, as the first that fits is taken.
 */
#pragma once

#include <stdexcept>
#include <string>

// A call that is refused has changed nothing, and throws one of these. Each is a class of its own,
// directly below std::runtime_error; `what()` tells the reason in UTF-8.
namespace gantt {

// std::runtime_error has no default constructor, so the macro writes one, whose text is the name
// of the class: `YcReadOnlyException()` gives "YcReadOnlyException" from `what()`. The
// using-declaration brings in the constructors that take a std::string or a const char*; the text
// is copied, so a temporary string will do, but a null pointer must not be passed. The definition
// ends without a semicolon, so each use has to supply the one that closes the class. All members
// are defined within the class, so many source files can include them without clashing.
#define GANTT_EXCEPTION(Name)                \
  class Name : public std::runtime_error {   \
   public:                                   \
    Name() : std::runtime_error(#Name) {}    \
    using std::runtime_error::runtime_error; \
  }

// Object state and calling context.
GANTT_EXCEPTION(YcObjectDisposedException);
GANTT_EXCEPTION(YcOutOfScopeException);
GANTT_EXCEPTION(YcFormatOutOfScopeException);
GANTT_EXCEPTION(YcFilterOutOfScopeException);
GANTT_EXCEPTION(YcReadOnlyException);
GANTT_EXCEPTION(YcNotYetImplementedException);
GANTT_EXCEPTION(YcOnlyAvailableForInitializingException);
GANTT_EXCEPTION(YcEventSecurityCheckException);
GANTT_EXCEPTION(YcNullReferenceException);

// Argument values.
GANTT_EXCEPTION(YcOutOfRangeException);
// No kind of YcOutOfRangeException in the sense of C++: a handler for that one lets this pass, and
// so it is with the narrower classes below. Nor does std::out_of_range catch any of them, since it
// derives from std::logic_error.
GANTT_EXCEPTION(YcIndexOutOfRangeException);
GANTT_EXCEPTION(YcTableIndexOutOfRangeException);
GANTT_EXCEPTION(YcColumnNoOutOfRangeException);
GANTT_EXCEPTION(YcHorAlignmentOutOfRangeException);
GANTT_EXCEPTION(YcVerAlignmentOutOfRangeException);
GANTT_EXCEPTION(YcDataTableFieldTypeOutOfRangeException);
GANTT_EXCEPTION(YcDefFieldTypeOutOfRangeException);
GANTT_EXCEPTION(YcIllegalCharsFoundException);
GANTT_EXCEPTION(YcNoValidDateFormatException);
GANTT_EXCEPTION(YcInvalidGridUnitException);
GANTT_EXCEPTION(YcInvalidSectionBasicUnitException);
GANTT_EXCEPTION(YcInvalidRibbonTypeException);
GANTT_EXCEPTION(YcInvalidRibbonPositionException);
GANTT_EXCEPTION(YcInvalidTickPositionException);
GANTT_EXCEPTION(YcInvalidUnitSeparationException);
GANTT_EXCEPTION(YcInvalidTextAlignmentException);
GANTT_EXCEPTION(YcInvalidObserveDSTException);
GANTT_EXCEPTION(YcInvalidOverlapLayerTypeException);
GANTT_EXCEPTION(YcInvalidFieldTypeException);

// Named elements.
GANTT_EXCEPTION(YcElementNameException);
GANTT_EXCEPTION(YcElementExistsException);
GANTT_EXCEPTION(YcElementDoesNotExistException);
GANTT_EXCEPTION(YcElementCreationException);
GANTT_EXCEPTION(YcSpecificationFormatException);
GANTT_EXCEPTION(YcSpecificationChecksumException);
GANTT_EXCEPTION(YcSpecificationContentsException);
// In spite of its name no base of the specification classes above; catching it catches none of
// them.
GANTT_EXCEPTION(YcElementSpecificationBaseException);
// A different type from YcElementDoesNotExistException, so a program that wants to handle both has
// to name both.
GANTT_EXCEPTION(YcElementNotExistsException);
GANTT_EXCEPTION(YcElementEmptyNameNotAllowedException);
GANTT_EXCEPTION(YcElementNameAlreadyInSpecificationException);
GANTT_EXCEPTION(YcElementCannotBeDeletedException);
// Not caught by a handler for YcElementCannotBeDeletedException, although it covers deletion too.
GANTT_EXCEPTION(YcElementCannotBeDeletedNorRenamedException);
GANTT_EXCEPTION(YcStandardElementCannotBeDeletedException);
GANTT_EXCEPTION(YcElementCannotBeStandardException);
GANTT_EXCEPTION(YcSecondElementCannotBeStandardException);
GANTT_EXCEPTION(YcRefElementEqualToElementException);
GANTT_EXCEPTION(YcMaxCountReachedException);
GANTT_EXCEPTION(YcElementTypeCannotBeChangedException);
GANTT_EXCEPTION(YcInvalidElementSubTypeException);
GANTT_EXCEPTION(YcInvalidCalendarTypeException);
GANTT_EXCEPTION(YcInvalidMapTypeException);
GANTT_EXCEPTION(YcInvalidFilterTypeException);
GANTT_EXCEPTION(YcFormatNameDoesNotExistException);
GANTT_EXCEPTION(YcLastFieldCannotBeRemovedException);

// Collections.
GANTT_EXCEPTION(YcNextWithoutFirstOnCollectionException);
GANTT_EXCEPTION(YcThisSelectionNotAllowedForGroupsException);

// Data tables, records and keys.
GANTT_EXCEPTION(YcAlreadyExistingDataException);
GANTT_EXCEPTION(YcDataTableFieldFromWrongDataTableUsedException);
GANTT_EXCEPTION(YcPrimaryKeyCannotBeChangedException);
GANTT_EXCEPTION(YcNoFurtherPrimaryKeyAllowedException);
GANTT_EXCEPTION(YcMultiplePrimaryKeysSpecifiedYetException);
GANTT_EXCEPTION(YcOwnPrimaryKeyCannotBeUsedException);
GANTT_EXCEPTION(YcSpecifiedFieldIsNotPrimaryKeyException);
GANTT_EXCEPTION(YcRelationshipGeneratesCircleException);
GANTT_EXCEPTION(YcPrimaryKeyNotUniqueException);
GANTT_EXCEPTION(YcPrimaryKeyIsEmptyException);
GANTT_EXCEPTION(YcPrimaryKeyDefinitionMissingException);
GANTT_EXCEPTION(YcIDHandlingNotEnabledException);
GANTT_EXCEPTION(YcDataStructureNotSupportedException);

// Filters.
GANTT_EXCEPTION(YcFilterInvalidException);
GANTT_EXCEPTION(YcFilterDataDefTableNotChangeableException);
GANTT_EXCEPTION(YcInvalidObjectForFilterEvaluationException);
GANTT_EXCEPTION(YcSubConditionSyntaxException);

// Scheduling.
GANTT_EXCEPTION(YcSchedulingNotEnabledException);
// The scheduling classes have no common base below std::runtime_error, so a handler for them as a
// group has to list each one.
GANTT_EXCEPTION(YcResourceSchedulingConcurrencyForbiddenException);
GANTT_EXCEPTION(YcResourceSchedulingCyclicStructureException);
GANTT_EXCEPTION(YcResourceSchedulingDLLNotFoundException);
GANTT_EXCEPTION(YcResourceSchedulingWrongDLLVersionException);
GANTT_EXCEPTION(YcResourceSchedulingDataFieldIndexNotSetException);
GANTT_EXCEPTION(YcResourceSchedulingDataFieldIndexOutOfRangeException);
GANTT_EXCEPTION(YcResourceSchedulingDataTableNotFoundException);
GANTT_EXCEPTION(YcResourceSchedulingGroupResourceDataTableNotDeclaredException);
GANTT_EXCEPTION(YcResourceSchedulingNotAvailableForTimingResourcesException);

// Output.
GANTT_EXCEPTION(YcExportGraphicsWriteException);

// A failure for which there is no other class.
GANTT_EXCEPTION(YcInternalErrorException);

// For programs to use; the control throws none of these.
GANTT_EXCEPTION(YcCalendarProfileTypeCannotBeChangedException);
GANTT_EXCEPTION(YcCalendarTypeCannotBeChangedException);
GANTT_EXCEPTION(YcFilterCannotBeChangedException);
GANTT_EXCEPTION(YcFormatMustBeSetException);
GANTT_EXCEPTION(YcGroupDescriptionFileNotFoundException);
GANTT_EXCEPTION(YcHttpErrorException);
// Separate from YcInvalidCalendarTypeException, which stands with the named elements.
GANTT_EXCEPTION(YcInvalidCalendarProfileTypeException);
GANTT_EXCEPTION(YcInvalidReferenceNodeException);
GANTT_EXCEPTION(YcNoCurveException);
GANTT_EXCEPTION(YcNoElementsSelectedException);
GANTT_EXCEPTION(YcNoGroupsSelectedException);
GANTT_EXCEPTION(YcNoHistogramException);
GANTT_EXCEPTION(YcNoNodesSelectedException);
GANTT_EXCEPTION(YcNoValidDoubleFormatException);
GANTT_EXCEPTION(YcParentNodeNotAcceptableException);
GANTT_EXCEPTION(YcProfileNameMustBeUniqueException);
// A further class has to go above the #undef, which keeps the macro from reaching the files that
// include this header.
GANTT_EXCEPTION(YcSessionStateExpiredException);

#undef GANTT_EXCEPTION

}  // namespace gantt
