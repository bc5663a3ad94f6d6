#pragma once

// All of the public classes. Start reading at YcGantt, in control.h.
#include "gantt/control.h"
#include "gantt/enums/appearance.h"
#include "gantt/enums/control.h"
#include "gantt/enums/data.h"
#include "gantt/enums/formats.h"
#include "gantt/enums/layers.h"
#include "gantt/enums/links.h"
#include "gantt/enums/printing.h"
#include "gantt/enums/scheduling.h"
#include "gantt/enums/text_entries.h"
#include "gantt/enums/time.h"
#include "gantt/events.h"
#include "gantt/exceptions.h"
#include "gantt/node.h"
#include "gantt/record.h"
#include "gantt/values.h"
