/*
 * Enters the classes of this library into a factory, from which an archiver creates objects while
 * loading. Storing does without the factory, so a class left out here goes unnoticed until an
 * archive that contains it is read back. The entries are grouped by subject, and one public
 * function runs all groups.
 */
#include "foundation/archive/foundation_classes.h"

#include "foundation/axis/numeric_axis.h"
#include "foundation/axis/time_axis.h"
#include "foundation/collections/linked_list.h"
#include "foundation/collections/matrix.h"
#include "foundation/collections/pairs.h"
#include "foundation/collections/sorted.h"
#include "foundation/collections/values.h"
#include "foundation/core/boxes.h"
#include "foundation/core/text.h"
#include "foundation/logic/net.h"
#include "foundation/logic/tree.h"
#include "foundation/tables/object_table.h"
#include "foundation/time/date.h"
#include "foundation/time/date_format.h"
#include "foundation/time/time.h"

namespace foundation {
namespace {

// Each entry names one concrete class, so every kind of key has a dictionary and an association of
// its own in the list.
void registerCollections(ClassFactory& factory) {
  factory.add<KlArrayOfObj>();
  factory.add<KlOrdCltn>();
  factory.add<KlSortedCltn>();
  factory.add<KlDoubleLinkedList>();
  factory.add<KlDoubleLinkedObject>();

  factory.add<KlSet>();
  factory.add<KlOrdSet>();
  factory.add<KlLongKeyDictionary>();
  factory.add<KlObjectKeyDictionary>();
  factory.add<KlStringKeyDictionary>();
  factory.add<KlPointerKeyDictionary>();
  factory.add<KlLongKeyOrdDictionary>();
  factory.add<KlObjectKeyOrdDictionary>();
  factory.add<KlObjectKeyOrdDictionary>(1005);  // the kind of all ordered dictionaries
  factory.add<KlStringKeyOrdDictionary>();
  factory.add<KlLongKeyAssociation>();
  factory.add<KlObjectKeyAssociation>();
  // The number of the general KlAssociation also leads to the association with object keys, which
  // thus stands under two numbers.
  factory.add<KlObjectKeyAssociation>(KlAssociation::classId);
  factory.add<KlStringKeyAssociation>();
  factory.add<KlPointerKeyAssociation>();

  factory.add<KlArrayOfLong>();
  factory.add<KlOrdCltnOfLong>();
  factory.add<KlSetOfLong>();
  factory.add<KlArrayOfPointer>();
  factory.add<KlOrdCltnOfPointer>();
  factory.add<KlSetOfPointer>();

  factory.add<KlPairOfLong>();
  factory.add<KlPairOfObject>();
  factory.add<KlMatrix>();
}

void registerTables(ClassFactory& factory) {
  factory.add<KlNumObjTable>();
  factory.add<KlLibObjTable>();
  factory.add<KlUserNumTable>();
  factory.add<KlUserStrTable>();
}

// Nodes and links need their own entries beside the tree and the net that they belong to.
void registerStructures(ClassFactory& factory) {
  factory.add<KlTree>();
  factory.add<KlTreeNode>();
  factory.add<KlNet>();
  factory.add<KlLogicNetNode>();
  factory.add<KlLogicNetLink>();
}

void registerAxes(ClassFactory& factory) {
  factory.add<KlTimeAxis>();
  factory.add<KlTimeSection>();
  // A second number for the time section; the numeric section has just its own.
  factory.add<KlTimeSection>(KlSection::apiType);
  factory.add<KlNumericAxis>();
  factory.add<KlNumericSection>();
}

}  // namespace

// The groups above are visible in this file alone: a new group has to be called here, or its
// classes stay unknown to the factory.
void registerFoundationClasses(ClassFactory& factory) {
  registerCollections(factory);
  registerTables(factory);
  registerStructures(factory);
  registerAxes(factory);
  factory.add<KlInteger>();
  factory.add<KlPointer>();
  factory.add<KlString>();
  factory.add<KlDate>();
  factory.add<KlTime>();
  factory.add<KlDateFormat>();
}

}  // namespace foundation
