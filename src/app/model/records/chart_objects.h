#pragma once

#include "app/data/record.h"
#include "vocabulary/node.h"

// The nodes and links that show records, and the way back from them.
namespace app {

class RyMultiProject;

// The first record of a node, link or carrier, and the second one, to be written into; null when it
// has none.
RyNode* recordOf(const GfDCUser& object);
RyNode* secondRecordOf(const GfDCUser& object);

// The chart object of a record, for one more user, who releases it. The first call makes it. With
// extended data tables it gets its related records at once, unless that is put off.
enum class Connect { later, now };
GfDCUser& provideGfDCUser(RyMultiProject& project, RyNode& record, DRObjectType kind,
                          Connect connect = Connect::now, NodeKind nodeKind = NodeKind::standard);

// Gives a node a second record of its own in place of the blank one.
void provideSecondRecord(RyNode& record);

}  // namespace app
