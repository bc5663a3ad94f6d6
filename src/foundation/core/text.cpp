/*
 * Implements a UTF-16 string object, with searching, editing, comparing and storing, and the
 * reading of numbers at the start of a text. The string may mirror a caller's buffer of fixed
 * size: edits go through change(), which checks the room before the text is touched and copies the
 * result back afterwards. Positions and lengths count UTF-16 units, not characters. Negative
 * starts are mostly taken as 0, and searches answer -1 when nothing is found.
 */
#include "foundation/core/text.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "foundation/core/characters.h"
#include "foundation/core/code_page.h"
#include "foundation/core/fields.h"
#include "foundation/core/format_number.h"
#include "platform/utf8.h"

namespace foundation {
namespace {

// The first token of a stored text: the number of units and their bytes follow.
constexpr std::int32_t utf16Form = -4;

int sign(int value) { return (value > 0) - (value < 0); }

int position(std::size_t found) {
  return found == std::u16string_view::npos ? -1 : static_cast<int>(found);
}

// What may be a number at the start of a text, as std::from_chars takes it.
std::string numberText(std::u16string_view text) {
  std::size_t at = 0;
  while (at < text.size() && (text[at] == ' ' || (text[at] >= '\t' && text[at] <= '\r'))) ++at;
  // std::from_chars takes no leading plus, so it is skipped. Before a minus it stays, which makes
  // "+-5" fail to parse rather than become -5.
  if (at + 1 < text.size() && text[at] == '+' && text[at + 1] != '-') ++at;
  // Just cuts at the first character that no number contains; std::from_chars decides how much of
  // the rest counts. " +12abc" gives "12".
  const std::size_t end = std::min(text.find_first_not_of(u"0123456789+-.eE", at), text.size());
  return {text.begin() + at, text.begin() + end};
}

// 2 for a complete surrogate pair, 1 for anything else, including half a pair.
std::size_t stepAt(std::u16string_view text, std::size_t at) {
  return isHighSurrogate(text[at]) && at + 1 < text.size() && isLowSurrogate(text[at + 1]) ? 2 : 1;
}

// Low byte first, whatever the byte order of the machine: U+20AC becomes AC 20.
std::string toBytes(std::u16string_view text) {
  std::string bytes;
  bytes.reserve(text.size() * 2);
  for (const char16_t unit : text) {
    bytes += static_cast<char>(unit & 0xFF);
    bytes += static_cast<char>(unit >> 8);
  }
  return bytes;
}

std::u16string fromBytes(const std::string& bytes) {
  std::u16string text(bytes.size() / 2, u'\0');
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Without the unsigned casts a byte from 80 upwards could be negative and would set all the
    // higher bits. An odd last byte is dropped.
    text[i] = static_cast<char16_t>(static_cast<unsigned char>(bytes[2 * i]) |
                                    static_cast<unsigned char>(bytes[2 * i + 1]) << 8);
  }
  return text;
}

// Files before the UTF-16 form: the count includes the closing zero, and each further unit is a
// field of one byte.
std::u16string readOldForm(Archive& archive, std::int32_t first) {
  // A first token of 0 or more is the count itself; a negative one is followed by the count.
  const std::int32_t count = first >= 0 ? first : archive.readLong();
  std::string bytes;
  // Starts at 1 because of the closing zero: a count of 4 reads three bytes.
  for (std::int32_t i = 1; i < count; ++i) {
    const std::string unit = archive.readChars(1);
    if (unit.empty()) break;
    bytes += unit;
  }
  return decode(CodePage::windows1252, bytes);
}

}  // namespace

KlString::KlString(std::string_view utf8) : text_(fromUtf8(utf8)) {}

// Takes the text up to the first zero, or the whole buffer if it has none. The buffer must outlive
// the borrowing text, as later changes write to it.
KlString KlString::borrow(char16_t* buffer, std::size_t capacity) {
  const char16_t* const end = std::find(buffer, buffer + capacity, u'\0');
  KlString text{std::u16string_view(buffer, end)};
  text.borrowed_ = buffer;
  text.capacity_ = capacity;
  return text;
}

// Runs a change of the text that makes it `newLength` long.
template <class Edit>
void KlString::change(std::size_t newLength, Edit edit) {
  // One more unit for the closing zero: a buffer of 8 holds 7 units. The check precedes the edit,
  // so a refused change leaves text and buffer as they were. `newLength` must be the exact result
  // of the edit, or the copy below could overrun the buffer.
  if (borrowed_ && newLength + 1 > capacity_) {
    fail(Result::bufferTooSmall, this,
         "KlString::internalResize: bufferSize of " + std::to_string(newLength + 1) + " needed!");
  }
  edit();
  if (borrowed_) std::copy_n(text_.c_str(), text_.size() + 1, borrowed_);
}

std::string KlString::toUtf8() const { return foundation::toUtf8(text_); }

int KlString::prevCharIndex(int index) const {
  // The length itself is a valid index, so that one can step back from the end.
  if (index < 0 || static_cast<std::size_t>(index) > length()) return -1;
  return static_cast<int>(platform::previousCharacter(text_, static_cast<std::size_t>(index)));
}

int KlString::compareString(std::u16string_view other) const { return sign(view().compare(other)); }

// Compares unit by unit in lower case. If the common part is equal, the longer text is the
// greater: "abc" against "AB" gives 1.
int KlString::compareNoCase(std::u16string_view other) const {
  const std::size_t common = std::min(length(), other.size());
  for (std::size_t i = 0; i < common; ++i) {
    const int difference = foundation::toLower(text_[i]) - foundation::toLower(other[i]);
    if (difference != 0) return sign(difference);
  }
  return (length() > common) - (other.size() > common);
}

// `window` limits how far behind the start a match may begin, not where it ends; a negative one
// sets no limit. In "abcabc", "c" from 0 with window 1 isn't found, since it begins at 2.
int KlString::find(std::u16string_view needle, int start, int window) const {
  const std::size_t from = static_cast<std::size_t>(std::max(start, 0));
  if (from >= length()) return -1;
  const std::size_t found = text_.find(needle, from);
  if (window >= 0 && found != std::u16string::npos &&
      found - from > static_cast<std::size_t>(window)) {
    return -1;
  }
  return position(found);
}

int KlString::findOneOf(std::u16string_view set, int start) const {
  return position(text_.find_first_of(set, static_cast<std::size_t>(std::max(start, 0))));
}

int KlString::replaceAll(std::u16string_view needle, std::u16string_view replacement, int start) {
  // An empty needle would match at the same place forever.
  if (needle.empty()) return 0;
  int count = 0;
  std::size_t from = std::min(static_cast<std::size_t>(std::max(start, 0)), length());
  std::u16string result = text_.substr(0, from);
  // Searches the old text, so replacements aren't searched again: "aaa" with "aa" replaced by "a"
  // gives "aa" and a count of 1.
  for (std::size_t found; (found = text_.find(needle, from)) != std::u16string::npos; ++count) {
    result.append(text_, from, found - from).append(replacement);
    from = found + needle.size();
  }
  if (count == 0) return 0;
  result.append(text_, from);
  change(result.size(), [&] { text_ = std::move(result); });
  return count;
}

void KlString::assign(std::u16string_view text) {
  change(text.size(), [&] { text_.assign(text); });
}

// A negative count takes the whole text.
void KlString::append(std::u16string_view text, int count) {
  if (count >= 0) text = text.substr(0, static_cast<std::size_t>(count));
  change(length() + text.size(), [&] { text_.append(text); });
}

void KlString::appendLong(std::int64_t value, std::string_view format) {
  append(fromUtf8(formatNumber(format, value)));
}

void KlString::appendDouble(double value, std::string_view format) {
  append(fromUtf8(formatNumber(format, value)));
}

void KlString::insertString(std::size_t position, std::u16string_view text) {
  change(length() + text.size(), [&] { text_.insert(std::min(position, length()), text); });
}

// A width below the text's size cuts it; a larger one adds spaces only with `pad`. The text grows
// if the end is passed: "XYZ" at 4 over "abcdef" gives "abcdXYZ". A position beyond the end means
// the end, without a gap.
void KlString::overwriteAt(std::size_t position, std::u16string_view text, int width, bool pad) {
  std::u16string written(text);
  const std::size_t wanted = width < 0 ? written.size() : static_cast<std::size_t>(width);
  if (wanted < written.size() || pad) written.resize(wanted, u' ');
  position = std::min(position, length());
  change(std::max(length(), position + written.size()),
         [&] { text_.replace(position, written.size(), written); });
}

void KlString::remove(std::size_t position, int count) {
  if (position >= length()) return;
  // A negative count turns into a huge one in the cast, and so removes all the rest.
  const std::size_t removed = std::min(length() - position, static_cast<std::size_t>(count));
  change(length() - removed, [&] { text_.erase(position, removed); });
}

void KlString::trimLeft() {
  // In a text of spaces alone the search gives npos, which is cut to the length: everything goes.
  const std::size_t first = std::min(text_.find_first_not_of(u' '), length());
  change(length() - first, [&] { text_.erase(0, first); });
}

void KlString::trimRight() {
  // With nothing but spaces, npos + 1 wraps to 0, and the text becomes empty.
  const std::size_t kept = text_.find_last_not_of(u' ') + 1;
  change(kept, [&] { text_.resize(kept); });
}

void KlString::reverse() {
  std::u16string turned(length(), u'\0');
  for (std::size_t at = 0, step; at < length(); at += step) {
    step = stepAt(text_, at);
    // Copies a surrogate pair as a whole, so its halves keep their order. With four units, a pair
    // at 1 lands at 4 - 1 - 2 = 1.
    text_.copy(&turned[length() - at - step], step, at);
  }
  change(length(), [&] { text_ = std::move(turned); });
}

void KlString::toUpper() {
  change(length(),
         [&] { std::transform(text_.begin(), text_.end(), text_.begin(), foundation::toUpper); });
}

void KlString::toLower() {
  change(length(),
         [&] { std::transform(text_.begin(), text_.end(), text_.begin(), foundation::toLower); });
}

// A negative count gives the whole text, whereas right() gives an empty one.
KlString KlString::left(int count) const {
  return view().substr(0, static_cast<std::size_t>(count));
}

KlString KlString::right(int count) const {
  const std::size_t taken = std::min(length(), static_cast<std::size_t>(std::max(count, 0)));
  return view().substr(length() - taken);
}

// A start past the end gives an empty text, a negative count everything from the start on.
KlString KlString::subString(int start, int count) const {
  const std::size_t from = std::min(length(), static_cast<std::size_t>(std::max(start, 0)));
  return view().substr(from, static_cast<std::size_t>(count));
}

void KlString::fields(Fields& f) {
  Archive& archive = f.archive();
  if (!f.loading()) {
    // The negative mark can't be mistaken for the count that begins an old form.
    archive.writeInt(utf16Form);
    archive.writeULong(static_cast<std::uint32_t>(length()));
    archive.writeChars(toBytes(text_));
    return;
  }
  const std::int32_t form = archive.readLong();
  // Loading goes through assign(), so a borrowed buffer that is too small raises an error here
  // too.
  assign(form == utf16Form ? fromBytes(archive.readChars(2 * archive.readElementCount()))
                           : readOldForm(archive, form));
}

// Null or an object of another kind is merely unequal; compare() raises an error for these.
bool KlString::isEqual(const KlObject* other) const {
  const KlString* text = dynamic_cast<const KlString*>(other);
  return text && text->text_ == text_;
}

int KlString::compare(const KlObject* other) const {
  checkClass(other);
  return compareString(static_cast<const KlString*>(other)->text_);
}

std::int32_t leadingInteger(std::u16string_view text) {
  const std::string number = numberText(text);
  std::int32_t value = 0;
  const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
  // Text without a number leaves 0, and "3.7" gives 3, as parsing stops at the point. Out of
  // range, std::from_chars doesn't write the value, so the nearest limit is chosen by the sign.
  if (result.ec != std::errc::result_out_of_range) return value;
  return number[0] == '-' ? std::numeric_limits<std::int32_t>::min()
                          : std::numeric_limits<std::int32_t>::max();
}

// Reads exponents and takes a point in any locale: "2.5e3 km" gives 2500. Without a number the
// result is 0.
double leadingNumber(std::u16string_view text) {
  const std::string number = numberText(text);
  double value = 0;
  std::from_chars(number.data(), number.data() + number.size(), value);
  return value;
}

// The order of units doesn't matter: "ab" and "ba" both give 97 + 98 = 195. Equal texts have equal
// hashes, but not the reverse.
std::uint32_t hashOf(std::u16string_view text) {
  std::uint32_t sum = 0;
  for (const char16_t unit : text) sum += unit;
  return sum;
}

}  // namespace foundation
