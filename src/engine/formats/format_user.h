#pragma once

#include <memory>

#include "engine/core/geometry.h"

namespace engine {

class DataRecord;
class YcFormat;
class YcFormatDCChangeFunctor;
class YcGraphObject;

// A base of the objects that callers give a format: boxes, chart nodes and chart links.
//
// Where the line counts of a format's texts follow the data, each object is drawn with a copy of
// that format, an instance, which it shares with all objects that need the same counts. This base
// keeps the object among the users of its format, watches its data, and hands it its instance.
class FormatUser {
 public:
  FormatUser(const FormatUser&) = delete;
  FormatUser& operator=(const FormatUser&) = delete;

  // To be called when the object got another format (also none), another record, or other table
  // columns. May call takeInstance. Costs next to nothing for formats with fixed line counts.
  void followFormat();
  // The same without a change of format, for an object that was just loaded.
  void joinFormat();
  // Also done at the end of the object.
  void leaveFormat();

 protected:
  FormatUser();
  ~FormatUser();

  virtual YcFormat* currentFormat() const = 0;  // an instance, if it has one
  virtual const DataRecord* shownRecord() const = 0;
  virtual YcGraphObject* drawnObject() const = 0;
  // Replaces the format, keeps colours and marks of fields, and lets the object's bands follow its
  // new size. Does not call followFormat.
  virtual void takeInstance(YcFormat& format) = 0;

 private:
  friend class YcFormat;
  friend class YcFormatTemplate;
  friend class YcFormatDCChangeFunctor;

  void watchRecord();
  void evaluate();

  // Of an object with a format of its own, which few have.
  struct Use;
  std::unique_ptr<Use> use_;
};

}  // namespace engine
