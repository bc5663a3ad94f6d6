#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/core/object.h"

namespace foundation {

class KlSystem;

// What the classes of the system see of an archive that is being written or read. Whether it is in
// text or binary form is no concern of theirs. Classes normally use `Fields`, not these operations.
class Archive {
 public:
  virtual ~Archive() = default;

  void writeLong(std::int32_t value) { writeNumber(value, 4); }
  void writeULong(std::uint32_t value) { writeNumber(value, 4); }
  void writeInt(std::int32_t value) { writeNumber(value, 4); }
  virtual void writeDouble(double value) = 0;  // six decimals
  // Without commas, at most 2046 characters: any other text is Result::notStorable.
  virtual void writeString(std::string_view text) = 0;
  // Exactly these bytes; the reader names their number.
  virtual void writeChars(std::string_view bytes) = 0;

  // Input that ends early is Result::corruptedArchive.
  std::int32_t readLong() { return static_cast<std::int32_t>(readNumber(4)); }
  std::int32_t readInt() { return static_cast<std::int32_t>(readNumber(4)); }
  std::int16_t readShort() { return static_cast<std::int16_t>(readNumber(2)); }
  std::uint8_t readUChar() { return static_cast<std::uint8_t>(readNumber(1)); }
  virtual double readDouble() = 0;
  virtual std::string readString() = 0;
  virtual std::string readChars(std::size_t size) = 0;
  // A number of elements that follow: Result::corruptedArchive when negative or larger than what is
  // left to read.
  std::size_t readElementCount();

  // A reference to an object, null included. The object's own fields follow later, so a loaded
  // object is still empty when `load` returns it. It holds one reference for the archive until the
  // loading ends; whoever keeps it takes a reference of its own.
  //
  // The file also tells how many references the object has, less `uncounted` ones: readers of old
  // rely on it.
  virtual void store(KlObject* object, std::uint32_t uncounted = 0) = 0;
  virtual KlObject* load() = 0;
  // The same for a reader that can use one class only: another one is Result::corruptedArchive.
  template <class T>
  T* load() {
    KlObject* object = load();
    T* typed = dynamic_cast<T*>(object);
    if (object && !typed) corrupted();
    return typed;
  }

  // Ends the loading of a damaged archive: Result::corruptedArchive.
  [[noreturn]] void corrupted() const;
  // Null stands where a class cannot do without an object.
  virtual void missingObject() const { corrupted(); }

  // Has this done once everything is read, before any object is reorganized: for what needs the
  // content of an object that was just loaded.
  virtual void whenLoaded(std::function<void()> action) = 0;

  // Has `object->reorganize()` called once everything is read: after all objects of lower levels,
  // of the levels 0 to 2. Hashed collections go before them all, so that the others can use them.
  static constexpr int setsFirst = -1;
  virtual void addToReorganize(KlObject* object, int level) = 0;

  // Dates order the versions of the format. A file of a later date holds all earlier fields.
  static constexpr std::int32_t encodeVersionDate(int day, int month, int year) {
    return ((year - 1990) * 13 + month) * 32 + day;
  }
  virtual std::int32_t getVersionDate() const = 0;
  bool isVersionAfter(int day, int month, int year) const {
    return getVersionDate() > encodeVersionDate(day, month, year);
  }
  bool isVersionBefore(int day, int month, int year) const {
    return getVersionDate() < encodeVersionDate(day, month, year);
  }
  bool isVersionEqual(int day, int month, int year) const {
    return getVersionDate() == encodeVersionDate(day, month, year);
  }

  // The system that loaded objects belong to.
  virtual KlSystem* getSystem() const = 0;

 protected:
  friend class Fields;
  // A whole number of that many bytes. The text form writes and reads it in full.
  virtual void writeNumber(std::int64_t value, int bytes) = 0;
  virtual std::int64_t readNumber(int bytes) = 0;
  virtual std::size_t bytesLeft() const = 0;
};

// Hands the fields of an object to the archive, or fills them from it:
//
//   void KlTable::fields(Fields& f) {
//     KlBase::fields(f);
//     f.i32(width).ref(calendar);
//     f.since(15, 4, 1999).i32(userNumber);   // absent in older files: keeps its value
//   }
class Fields {
 public:
  enum class Direction { store, load, skip };
  Fields(Archive& archive, Direction direction) : archive_(archive), direction_(direction) {}

  bool loading() const { return direction_ != Direction::store; }
  bool absent() const { return direction_ == Direction::skip; }  // in the file that is loaded
  Archive& archive() const { return archive_; }

  // The fields that came with a version: always written, read only from files of that date on.
  Fields since(int day, int month, int year) const {
    const bool absent = loading() && archive_.isVersionBefore(day, month, year);
    return Fields(archive_, absent ? Direction::skip : direction_);
  }

  // Numbers. A member of another type is converted.
  Fields& i32(auto& value) { return number<std::int32_t>(value); }
  Fields& u32(auto& value) { return number<std::uint32_t>(value); }
  Fields& i16(auto& value) { return number<std::int16_t>(value); }
  Fields& u16(auto& value) { return number<std::uint16_t>(value); }
  Fields& i8(auto& value) { return number<std::int8_t>(value); }
  Fields& u8(auto& value) { return number<std::uint8_t>(value); }
  Fields& enumeration(auto& value) { return number<std::int32_t>(value, 1); }
  Fields& f32(float& value) { return decimal(value); }
  Fields& f64(double& value) { return decimal(value); }
  Fields& string(std::string& text) {
    if (direction_ == Direction::store) archive_.writeString(text);
    if (direction_ == Direction::load) text = archive_.readString();
    return *this;
  }

  // An object that this one holds. `ref` allows null, `required` does not; an object of another
  // class is Result::corruptedArchive. For `uncounted` see Archive::store.
  template <class T>
  Fields& ref(Ref<T>& member, std::uint32_t uncounted = 0) {
    if (direction_ == Direction::store) archive_.store(member.get(), uncounted);
    if (direction_ == Direction::load) member = archive_.load<T>();
    return *this;
  }
  template <class T>
  Fields& required(Ref<T>& member, std::uint32_t uncounted = 0) {
    if (direction_ != Direction::load) return ref(member, uncounted);
    if (T* const object = archive_.load<T>()) {
      member = object;
    } else {
      archive_.missingObject();  // the member stays: destructors can rely on it
    }
    return *this;
  }
  // An object that this one only knows: no reference is taken.
  template <class T>
  Fields& link(T*& member) {
    if (direction_ == Direction::store) archive_.store(member);
    if (direction_ == Direction::load) member = archive_.load<T>();
    return *this;
  }

  // The number of elements, then each of them: `each(element)` passes its fields on.
  template <class T, class Each>
  Fields& elements(std::vector<T>& list, Each each) {
    if (direction_ == Direction::store) archive_.writeLong(static_cast<std::int32_t>(list.size()));
    if (direction_ == Direction::load) list.resize(archive_.readElementCount());
    if (direction_ != Direction::skip) {
      for (T& element : list) each(element);
    }
    return *this;
  }

 private:
  template <class Stored, class T>
  Fields& number(T& value, int bytes = sizeof(Stored)) {
    if (direction_ == Direction::store) archive_.writeNumber(static_cast<Stored>(value), bytes);
    if (direction_ == Direction::load) {
      value = static_cast<T>(static_cast<Stored>(archive_.readNumber(bytes)));
    }
    return *this;
  }
  template <class T>
  Fields& decimal(T& value) {
    if (direction_ == Direction::store) archive_.writeDouble(value);
    if (direction_ == Direction::load) value = static_cast<T>(archive_.readDouble());
    return *this;
  }

  Archive& archive_;
  Direction direction_;
};

}  // namespace foundation
