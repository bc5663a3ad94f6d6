/*
 * Plays an archive without a file: integers come one by one from a list, the version date is the
 * one given, and other reads answer 0, an empty text or null. Writing does nothing.
 */
#pragma once

#include <deque>

#include "foundation/core/fields.h"

namespace support {

// A file of some date that holds these numbers, and null wherever an object is read.
class OldFile : public foundation::Archive {
 public:
  OldFile(int32_t date, std::deque<int32_t> numbers, foundation::KlSystem* system = nullptr)
      : numbers(std::move(numbers)), date_(date), system_(system) {}

  void writeDouble(double) override {}
  void writeString(std::string_view) override {}
  void writeChars(std::string_view) override {}
  double readDouble() override { return 0; }
  std::string readString() override { return {}; }
  std::string readChars(size_t) override { return {}; }
  void store(foundation::KlObject*, uint32_t) override {}
  foundation::KlObject* load() override { return nullptr; }
  // The callback is dropped and does not run.
  void whenLoaded(std::function<void()>) override {}
  void addToReorganize(foundation::KlObject*, int) override {}
  int32_t getVersionDate() const override { return date_; }
  foundation::KlSystem* getSystem() const override { return system_; }
  void missingObject() const override {}

  std::deque<int32_t> numbers;

 private:
  void writeNumber(int64_t, int) override {}
  int64_t readNumber(int) override {
    // One entry serves for a number of whatever size is asked for. When the list is used up, at()
    // throws std::out_of_range.
    const int32_t number = numbers.at(0);
    numbers.pop_front();
    return number;
  }
  // Counts the numbers that are left, not their bytes.
  size_t bytesLeft() const override { return numbers.size(); }

  int32_t date_;
  foundation::KlSystem* system_;
};

}  // namespace support
