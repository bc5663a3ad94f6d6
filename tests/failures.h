/*
 * Makes gtest print points, sizes, areas, texts, enums and dates readably when a check fails. The
 * concepts sort types by their fields, IsShown joins them, and one partial specialization of
 * gtest's printer picks the form from them; a second one unwraps variants. Both must be visible
 * before gtest first prints such a type. areSame instead writes differing pictures to files and
 * names these in the message.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <concepts>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <string>
#include <type_traits>
#include <variant>

// What the failures of all tests say: house_tests includes this in each file. By itself, gtest
// shows only the bytes of these values.
namespace failures {

// The size rule keeps out types with further fields: an area of four ints also has x and y, but
// takes 16 bytes, not 8. The inner `requires` is needed, as without it the comparison would only
// have to compile, not be true.
template <class T>
concept IsPoint = requires(T value) {
  value.x, value.y;
  requires sizeof(T) == 2 * sizeof(T::x);
};
template <class T>
concept IsSize = requires(T value) {
  value.width, value.height;
  requires sizeof(T) == 2 * sizeof(T::width);
};
template <class T>
concept IsArea = requires(T value) {
  value.x, value.y, value.width, value.height;
  requires sizeof(T) == 4 * sizeof(T::x);
};
template <class T>
concept IsBetweenCorners = requires(T value) {
  value.x1, value.y1, value.x2, value.y2;
  requires sizeof(T) == 4 * sizeof(T::x1);
};
template <class T>
concept IsText = requires(T value) {
  { value.toUtf8() } -> std::convertible_to<std::string>;
};
template <class T>
concept IsScopedEnum = std::is_enum_v<T> && !std::convertible_to<T, int>;
template <class T>
concept IsDate = std::same_as<T, std::chrono::local_seconds>;

// Looked up through the argument, so a PrintTo beside the type itself is found. IsShown then
// leaves the type to it.
template <class T>
concept HasOwnForm = requires(const T& value, std::ostream* out) { PrintTo(value, out); };

template <class T>
concept IsShown = !HasOwnForm<T> && (IsPoint<T> || IsSize<T> || IsArea<T> || IsBetweenCorners<T> ||
                                     IsText<T> || IsScopedEnum<T> || IsDate<T>);

// EXPECT_TRUE(areSame(...)) names two files that show the pictures. These are texts with a PNG
// file, or can save one.
template <class Picture>
testing::AssertionResult areSame(const Picture& one, const Picture& other) {
  if (one == other) return testing::AssertionSuccess();
  const auto fileWith = [](const Picture& picture) {
    // Tells the two files of a failure apart, while the process id separates test programs that
    // run at once. Nothing here deletes the files.
    static std::atomic<int> count = 0;
    const std::string name =
        "gantt-" + std::to_string(::getpid()) + '-' + std::to_string(++count) + ".png";
    const std::filesystem::path file = std::filesystem::temp_directory_path() / name;
    if constexpr (requires { picture.save(file); }) {
      picture.save(file);
    } else {
      // The temporary stream closes at the end of this statement, so the file is complete before
      // its name is returned.
      std::ofstream(file, std::ios::binary) << picture;
    }
    return file.string();
  };
  return testing::AssertionFailure() << "Compare " << fileWith(one) << " and " << fileWith(other);
}

}  // namespace failures

using failures::areSame;

template <failures::IsShown T>
class testing::internal::UniversalPrinter<T> {
 public:
  // The unary plus in the enum branch turns a char-sized value into an int, which prints as a
  // number and not as a character. The last branch is left for dates alone.
  static void Print(const T& value, std::ostream* out) {
    using namespace failures;
    if constexpr (IsPoint<T>) {
      *out << value.x << ',' << value.y;
    } else if constexpr (IsSize<T>) {
      *out << value.width << " x " << value.height;
    } else if constexpr (IsArea<T>) {
      *out << value.width << " x " << value.height << " at " << value.x << ',' << value.y;
    } else if constexpr (IsBetweenCorners<T>) {
      *out << value.x1 << ',' << value.y1 << " to " << value.x2 << ',' << value.y2;
    } else if constexpr (IsText<T>) {
      *out << '"' << value.toUtf8() << '"';
    } else if constexpr (IsScopedEnum<T>) {
      *out << +static_cast<std::underlying_type_t<T>>(value);
    } else {
      // A local time carries no zone, so gmtime, which adds no offset, gives back its own hours.
      const std::time_t seconds = value.time_since_epoch().count();
      *out << std::put_time(std::gmtime(&seconds), "%F %T");
    }
  }
};

// What a field holds.
template <class... Kinds>
class testing::internal::UniversalPrinter<std::variant<std::monostate, Kinds...>> {
 public:
  // More specialized than gtest's form for variants, so it applies where monostate comes first.
  // Other contents go back through gtest and thus reach the printer above.
  static void Print(const std::variant<std::monostate, Kinds...>& value, std::ostream* out) {
    if (value.index() == 0) {
      *out << "nothing";
    } else {
      std::visit([&](const auto& each) { UniversalPrint(each, out); }, value);
    }
  }
};
