#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

// The plain values that go into the control and come out of it. All texts are UTF-8.
namespace gantt {

// What the clocks show. It reads back as it was given in any time zone of the server, but for an
// hour that its clocks skip in spring.
//
//   DateTime start = std::chrono::local_days{2027y / 3 / 1} + 8h;
//   DateTime utc{std::chrono::seconds{std::time(nullptr)}};
//   std::time_t seconds = start.time_since_epoch().count();
//   std::cout << std::put_time(std::gmtime(&seconds), "%F %R");  // 2027-03-01 08:00
//
// Fields also take dates as texts. These have no time zone either: "2027-03-01T08:00" is read, and
// "2027-03-01T08:00Z" refused. That is a moment in UTC, as JavaScript writes dates, and may fall on
// another day here. What the server's clocks show at that moment:
//
//   std::tm utc{}, clocks{};
//   std::istringstream("2027-02-28T23:00:00.000Z") >> std::get_time(&utc, "%Y-%m-%dT%H:%M:%S");
//   const std::time_t moment = timegm(&utc);
//   localtime_r(&moment, &clocks);
//   DateTime local{std::chrono::seconds{timegm(&clocks)}};  // in Berlin 2027-03-01 00:00
using DateTime = std::chrono::local_seconds;
inline constexpr DateTime kNoDate{std::chrono::local_days{std::chrono::year{1} / 1 / 1}};

// Date formats are texts such as "DD.MM.YYYY hh:mm". On Monday, 1 March 2027,
// at 14:05:09, these give
//
//   DD    01      DDD  Mon     TD  Monday         hh  14     HH  02     TH  p.m.
//   MM    03      MMM  Mar     TM  March          mm  05     ss  09
//   YYYY  2027    YY   27                         TS  03/01/2027
//   Q     1       TQ   1st quarter                TT  14:05:09
//   WW    09      TW   CW                         TL  Monday, March 1, 2027
//   D     M       M    M    (first letters)
//
// In a data file, HH is the hour of 24, as hh is here: 14.
//
// All else stands for itself, as does any character behind a backslash: R"(K\W WW)" gives "KW 09".
// With "/e" at the end, midnight belongs to the day before: for ends, such as that in the
// InfoWindow.

// A field reads as the type of its definition, an empty one as `std::monostate`. Any value that can
// be converted may be written. A 64-bit ID goes in as a text: `std::to_string(id)`.
using FieldValue = std::variant<std::monostate, int, double, std::string, DateTime>;
// A whole record, in the order of its fields. Those that are missing at the end are empty.
struct FieldValues : std::vector<FieldValue> {
  using vector::vector;
  FieldValues() = default;
  FieldValues(std::vector<FieldValue> values) : vector(std::move(values)) {}
  // Otherwise {id, "Survey"} with a 64-bit ID would be so many times "Survey".
  FieldValues(std::size_t, const FieldValue&) = delete;
};

// Pictures are named by their files, or by an address of the web: PNG, JPEG, GIF, TIFF, BMP, WMF or
// EMF. What can't be shown gives YcErrorOccurred.

// 0xAARRGGBB: 0xFF2E8B57 is a green, and 0x2E8B57 can't be seen. 0 is no colour.
using Argb = std::uint32_t;

struct TextFont {
  std::string Name = "Arial";
  int Size = 10;  // points
  bool Bold = false;
  bool Italic = false;
  bool Underline = false;
  bool Strikeout = false;

  bool operator==(const TextFont&) const = default;
};

// In pixels. `Right` and `Bottom` are the first ones outside.
struct YcRect {
  int Left = 0;
  int Top = 0;
  int Right = 0;
  int Bottom = 0;

  int Width() const { return Right - Left; }
  int Height() const { return Bottom - Top; }
  bool operator==(const YcRect&) const = default;
};

struct YcPoint {
  int X = 0;
  int Y = 0;

  bool operator==(const YcPoint&) const = default;
};

}  // namespace gantt
