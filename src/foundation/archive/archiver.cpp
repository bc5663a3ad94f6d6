/*
 * Stores graphs of objects in an archive file and loads them again. Storing begins with
 * startFile() or openInternalFileStore(), goes on with startStore() and ends with finishStore() or
 * finishInternalFileStore(), which write the file and reset; loading begins with
 * openInternalFileLoad() and goes on with loadRoot(). Both directions use objects_ as a queue: an
 * object is entered when it is first met, and its content follows later, in the order of entry.
 * Numbers in the archive follow that order, which lets objects refer to each other in circles.
 */
#include "foundation/archive/archiver.h"

#include <algorithm>
#include <charconv>
#include <memory>
#include <optional>
#include <system_error>

#include "foundation/archive/gzip_stream.h"
#include "foundation/core/error.h"
#include "foundation/time/base_system.h"
#include "platform/output_file.h"

namespace foundation {
namespace {

constexpr std::size_t longestText = 2046;
constexpr int highestLevel = 2;
constexpr std::string_view otherVersion = "This is no valid version !";

bool compresses(KlSystem* system) {
  const ArchiveMode mode = KlBaseSystem::of(system).archiveMode;
  return mode == ArchiveMode::compressedText || mode == ArchiveMode::compressedBinary;
}

// Containers whose content the application supplies: references to them are stored as null.
bool isSupplied(const KlObject* object) {
  constexpr ClassId singleRecord = 74, recordCollection = 75;
  return object->isA() == singleRecord || object->isA() == recordCollection;
}

// Reads as zeros and nulls: an object that reads itself from it lets go of others.
class EmptyArchive : public Archive {
 public:
  explicit EmptyArchive(const Archive& other) : other_(other) {}

  void writeDouble(double) override {}
  void writeString(std::string_view) override {}
  void writeChars(std::string_view) override {}
  void store(KlObject*, std::uint32_t) override {}
  double readDouble() override { return 0; }
  std::string readString() override { return {}; }
  std::string readChars(std::size_t size) override { return std::string(size, '\0'); }
  KlObject* load() override { return nullptr; }
  void missingObject() const override {}
  void whenLoaded(std::function<void()>) override {}
  void addToReorganize(KlObject*, int) override {}
  std::int32_t getVersionDate() const override { return other_.getVersionDate(); }
  KlSystem* getSystem() const override { return other_.getSystem(); }

 protected:
  void writeNumber(std::int64_t, int) override {}
  std::int64_t readNumber(int) override { return 0; }
  std::size_t bytesLeft() const override { return 0; }

 private:
  const Archive& other_;
};

}  // namespace

KlArchiver::KlArchiver(KlSystem* system, const ClassFactory& factory, const Codec& codec)
    : system_(system), factory_(factory), codec_(codec), compressed_(compresses(system)) {}

void KlArchiver::reset() {
  // The input points into file_, as pieces in files_ may do, so both are dropped before the text.
  input_.setData({});
  files_.clear();
  file_.clear();
  output_.clear();
  numbers_.clear();
  whenLoaded_.clear();
  toReorganize_.clear();
  objects_.clear();
}

void KlArchiver::startFile(const KlString& fileName) {
  // Checked before reset(), so that a missing name or date leaves the archiver as it was.
  if (texts_.versionName.empty()) {
    fail(Result::noVersionName, this, "KlArchiver::writeVersion: No version name !");
  }
  if (texts_.versionDate.empty()) {
    fail(Result::noVersionDate, this, "KlArchiver::writeVersion: No version date !");
  }
  reset();
  fileName_ = fileName;
}

void KlArchiver::readFile(const KlString& fileName) {
  std::unique_ptr<KlIFStream> stream;
  if (compressed_) {
    stream = std::make_unique<KlCompressedIFStream>();
  } else {
    stream = std::make_unique<KlIFStream>();
  }
  stream->open(fileName);
  // The sign first: what is no archive may unpack to any size.
  file_ = stream->readBytes(texts_.startSign.size() + 1);
  if (!hasStartSign(file_, texts_)) fail(Result::otherArchiveVersion, this, otherVersion);
  // Appending may move the text, so views into file_ must be made after this.
  file_ += stream->readRest();
}

// Pieces may come from the very file that is replaced, as readFile() has taken all of it into
// memory. Opening has a try of its own, because its failure is reported by the system's error code
// and a later one as writeFailed.
void KlArchiver::writeFile(const std::vector<std::string_view>& pieces) {
  std::optional<platform::OutputFile> file;
  try {
    file.emplace(fileName_.toUtf8());
  } catch (const std::system_error& error) {
    fail(openErrorCode(error.code().value(), fileName_), this,
         "Error open/write file " + fileName_.toUtf8() + "!\n");
  }
  try {
    const auto write = [&](const void* data, std::size_t size) { file->write(data, size); };
    if (compressed_) {
      GzipWriter gzip(write);
      for (const std::string_view piece : pieces) gzip.write(piece.data(), piece.size());
      gzip.finish();
    } else {
      for (const std::string_view piece : pieces) write(piece.data(), piece.size());
    }
    file->commit();
  } catch (const std::system_error&) {
    fail(Result::writeFailed, this, "Error writing file " + fileName_.toUtf8() + "!\n");
  }
}

// Copies no bytes: the pieces hold only while `head`, `end` and output_ stay unchanged.
std::vector<std::string_view> KlArchiver::dataBetween(std::string_view head,
                                                      std::string_view end) const {
  std::vector<std::string_view> pieces{head};
  pieces.insert(pieces.end(), output_.blocks().begin(), output_.blocks().end());
  pieces.push_back(end);
  return pieces;
}

void KlArchiver::finishStore() {
  // A compressed archive is not told how many objects it has.
  const std::string head = headWithCount(texts_, compressed_ ? 0 : objects_.size());
  writeFile(dataBetween(head, texts_.endSign));
  reset();
}

void KlArchiver::openInternalFileStore(const KlString& fileName, std::string internalName,
                                       Existing existing) {
  startFile(fileName);
  if (existing == Existing::keep && KlFileStream::fileExists(fileName)) {
    readFile(fileName);
    ArchiveImage image = readImage(file_, texts_, *this);
    // Another version date matters only if files of other names would be kept. An archive without
    // a table yields no files, so nothing of it is kept.
    const bool hasOthers =
        std::ranges::any_of(image.files, [&](auto& file) { return file.name != internalName; });
    if (hasOthers && image.versionDate != versionDateCode(texts_.versionDate)) {
      fail(Result::otherArchiveVersion, this, otherVersion);
    }
    files_ = std::move(image.files);
  }
  internalName_ = std::move(internalName);
}

void KlArchiver::finishInternalFileStore() {
  const std::string header = internalFileHeader(internalName_, objects_.size());
  const std::string footer = internalFileEnd(internalName_);
  const auto old = std::ranges::find(files_, internalName_, &InternalFile::name);
  // A file of the same name is replaced where it stands, a new one goes to the end. Head and table
  // are made after this, as both add up the sizes.
  InternalFile& written = old != files_.end() ? *old : files_.emplace_back();
  written = {internalName_, dataBetween(header, footer), {}};

  const std::string head = headWithTable(texts_, files_);
  const std::string end = writeFAT(texts_, files_);
  std::vector<std::string_view> pieces{head};
  for (const InternalFile& file : files_) {
    pieces.insert(pieces.end(), file.pieces.begin(), file.pieces.end());
  }
  pieces.push_back(end);
  writeFile(pieces);
  reset();
}

void KlArchiver::startStore(KlObject* root) {
  if (!root) fail(Result::nullObject, this, "KlArchiver::startStore: NIL object !");
  if (isSupplied(root))
    fail(Result::notStorable, this, "KlArchiver::startStore: This object is not storeable !");
  std::size_t next = objects_.size();
  numbers_[root] = nextNumber();
  writeNewObject(root, 0);
  // Each store() called from within storeOn() may append to objects_, so the loop runs until
  // nothing new turns up. A root that refers to A and B gives the root's record, its content with
  // the records of A and B inside, then the content of A and then that of B. The call stack does
  // not grow with the depth of the graph.
  for (; next < objects_.size(); ++next) objects_[next]->storeOn(*this);
}

void KlArchiver::writeNewObject(KlObject* object, std::uint32_t uncounted) {
  std::string& out = output_.tail() += '#';
  codec_.writeNumber(out, object->isA(), 2, '.');
  codec_.writeNumber(out, nextNumber(), 4, ',');
  objects_.emplace_back(object);
  codec_.writeCount(out, object->referenceCount() - uncounted);
}

void KlArchiver::store(KlObject* object, std::uint32_t uncounted) {
  if (!object || isSupplied(object)) {
    output_.tail() += '~';
    return;
  }
  // A kept number of 0 marks an object that leavesOut has refused: it is asked once for each
  // object, and further references become null too. Otherwise the first reference writes a `#`
  // record and each later one an `@` with the number.
  const auto [known, isNew] = numbers_.try_emplace(object, 0);
  if (isNew && !(leavesOut && leavesOut(*object))) {
    known->second = nextNumber();
    writeNewObject(object, uncounted);
  } else if (known->second == 0) {
    output_.tail() += '~';
  } else {
    codec_.writeNumber(output_.tail() += '@', known->second, 4, ',');
  }
}

void KlArchiver::openInternalFileLoad(const KlString& fileName, std::string_view internalName) {
  reset();
  readFile(fileName);
  const ArchiveImage image = readImage(file_, texts_, *this);
  versionDate_ = image.versionDate;
  // An archive without a table has one unnamed set, which is taken whatever the name. With a table
  // this starts out empty, so an unknown name ends in loadRoot() as an empty archive.
  std::string_view data = image.objectData;
  for (const InternalFile& file : image.files) {
    if (file.name == internalName) data = file.objectData;
  }
  input_.setData(data);
}

KlObject* KlArchiver::loadRoot() {
  if (input_.left() == 0) fail(Result::emptyArchive, this, "KlArchiver::startLoad: Empty file !");
  if (input_.next() != '#')
    fail(Result::corruptedArchive, this, "KlArchiver::startLoad: corrupted input stream !");
  const std::size_t first = objects_.size();
  try {
    loadNewObject();
    // load() may hand out objects whose content has not been read yet. Those it creates are
    // appended and read by this same loop, in the order in which startStore() wrote them.
    for (std::size_t next = first; next < objects_.size(); ++next) {
      objects_[next]->readFrom(*this);
    }
    reorganize();
    return objects_[first].get();
  } catch (...) {
    separate(first);
    throw;
  }
}

// Reads the objects anew from an archive of nulls, so that those which refer to each other in a
// circle let go. A KlError from one does not keep the rest from it, and loadRoot() then passes on
// the error that began this.
void KlArchiver::separate(std::size_t first) {
  EmptyArchive nothing(*this);
  for (std::size_t i = first; i < objects_.size(); ++i) {
    try {
      objects_[i]->readFrom(nothing);
    } catch (const KlError&) {
    }
  }
}

KlObject* KlArchiver::loadNewObject() {
  const auto id = static_cast<ClassId>(codec_.readNumber(input_, 2, '.'));
  const auto number = static_cast<std::uint32_t>(codec_.readNumber(input_, 4, ','));
  codec_.skipCount(input_);
  if (objects_.empty()) firstNumber_ = number;
  // Numbers must be consecutive: if the first is 1 and three objects are there, the next is 4. The
  // index in load() rests on this.
  if (number != firstNumber_ + objects_.size()) corrupted();
  return objects_.emplace_back(factory_.getNewObject(id, system_)).get();
}

KlObject* KlArchiver::load() {
  switch (input_.next()) {
    case '~':
      return nullptr;
    case '#':
      return loadNewObject();
    case '@': {
      const auto number = static_cast<std::uint32_t>(codec_.readNumber(input_, 4, ','));
      // Unsigned, so that one comparison also refuses numbers before the first: with a first
      // number of 5, 3 becomes 4294967294.
      const std::uint32_t index = number - firstNumber_;
      if (index < objects_.size()) return objects_[index].get();
      fail(Result::corruptedObjectList, this, "KlArchiver::load: corrupted myPersistentObjects !");
    }
    default:
      corrupted();
  }
}

void KlArchiver::addToReorganize(KlObject* object, int level) {
  if (level < setsFirst || level > highestLevel) return;
  // An object has one place, at its highest level. Asked for at 2 and then at 1 it keeps that
  // place; asked for at 2 again it moves behind those registered before.
  auto& [highest, order] = toReorganize_.try_emplace(object, level, 0).first->second;
  if (level < highest) return;
  highest = level;
  order = ++registrations_;
}

void KlArchiver::whenLoaded(std::function<void()> action) {
  whenLoaded_.push_back(std::move(action));
}

void KlArchiver::reorganize() {
  // What an action asks for in its turn comes after all that was asked for while reading.
  while (!whenLoaded_.empty()) {
    // The member is emptied first, so an action can call whenLoaded() without changing the list
    // being walked.
    for (const auto& action : std::exchange(whenLoaded_, {})) action();
  }
  std::vector<std::pair<std::pair<int, std::size_t>, KlObject*>> inOrder;
  for (const auto& [object, place] : toReorganize_) inOrder.emplace_back(place, object);
  toReorganize_.clear();
  // Sorts by level, then by registration; no two registrations share a number, so the pointers
  // never decide.
  std::ranges::sort(inOrder);
  for (const auto& [place, object] : inOrder) object->reorganize();
}

void KlArchiver::writeNumber(std::int64_t value, int bytes) {
  codec_.writeNumber(output_.tail(), value, bytes, ',');
}

std::int64_t KlArchiver::readNumber(int bytes) { return codec_.readNumber(input_, bytes, ','); }

// Decimal numbers are texts in both forms.
void KlArchiver::writeDouble(double value) {
  char digits[330];  // the largest number has 309 before the point
  // Needs at most a minus sign, 309 digits, the point and 6 decimals: 317 characters. 2.5 becomes
  // `2.500000`, and further decimals are rounded away.
  char* const end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, 6).ptr;
  output_.tail().append(digits, end) += ',';
}

double KlArchiver::readDouble() {
  std::string_view token = input_.takeUntil(',');
  double value = 0;
  // A token that is no number leaves the value at 0.
  std::from_chars(token.data(), token.data() + token.size(), value);
  return value;
}

void KlArchiver::writeString(std::string_view text) {
  // The length 2 is given because a plain literal would end at the zero byte.
  if (text.size() > longestText || text.find_first_of({",\0", 2}) != text.npos) {
    fail(Result::notStorable, this, "KlArchiver::writeString: This text is not storeable !");
  }
  writeChars(text);
}

std::string KlArchiver::readString() { return std::string(input_.takeUntil(codec_.textEnd())); }

void KlArchiver::writeChars(std::string_view bytes) {
  output_.tail().append(bytes) += codec_.textEnd();
}

std::string KlArchiver::readChars(std::size_t size) {
  // The size decides here, so the bytes may contain the end sign themselves; the one behind them
  // is then passed over.
  std::string bytes(input_.take(size));
  input_.takeUntil(codec_.textEnd());
  return bytes;
}

}  // namespace foundation
