#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/flags.h"
#include "vocabulary/object_type.h"

// The engine as a whole, objects of any kind, and files.
namespace vocabulary {

enum class TraceFormat { text = 1, binary = 2 };  // binary is no longer available

struct SystemAttr : Names<SystemAttr> {
  static constexpr Get<Chars> version{10};
  static constexpr Get<int> clientCount{1878};

  static constexpr Set<TraceFormat, Chars> openTrace{13};  // the text is the file's name
  static constexpr Set<> closeTrace{14};
  static constexpr Both<bool> traceLocked{15};  // opening and closing then do nothing
  static constexpr Set<bool> traceToDebugOutput{1584};
  static constexpr Set<bool> tracePerClient{1585};

  // Of the calling client alone.
  static constexpr Both<bool> recordsOldValues{16};
  static constexpr Both<bool> reportsAllErrors{17};
  static constexpr Both<bool> stored1518{1518};

  static constexpr Get<int> alwaysZero{11};
  static constexpr Both<bool> usesHandles{18};  // always
};

// For ycValidateMode, which does nothing with them.
enum class Signal { first = 1058, last = 1060 };

// What ycSetObjectAttr and ycGetObjectAttr know beside the names of ObjectAttr.
struct AnyObjectAttr : Names<AnyObjectAttr, ObjectAttr> {
  static constexpr Both<Chars> name{1117};
  static constexpr Get<ObjectType> type{1326};
  static constexpr Get<int> referenceCount{240814139};
  // Above 0 takes a reference, which keeps the object from being deleted; below 0 gives one back.
  static constexpr Set<int> hold{240814140};
};

// ycGetHandleFromSystem without an owner turns addresses of objects into handles, and back.
inline constexpr Handle kNoOwner = -1;
enum class HandleOperation { find = 0, give = -1, takeBack = -2, resolve = -3 };

// What ycSaveChartObjects and ycLoadChartObjects work on.
enum class ChartGroups : int32_t {
  none = 0,
  highlights = 2,
  formats = 4,
  boxes = 8,
  information = 16,  // no longer available
};
VOCABULARY_FLAGS(ChartGroups);

}  // namespace vocabulary
