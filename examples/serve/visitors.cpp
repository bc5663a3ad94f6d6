/*
 * Runs one worker thread per visitor and keeps the table that maps cookies to visitors. A
 * request's thread puts an input into the visitor's queue and blocks on a future; the worker takes
 * inputs in order, runs them on the chart and fulfils the promise. When a call opens a dialog, the
 * chart calls back into the same worker for further inputs, so replies then come from inside that
 * call. The queue, the page names and the end flag are shared under the visitor's mutex, while the
 * chart and the pending reply belong to the worker. Two process-wide semaphores limit how many
 * visitors do memory-hungry work at once.
 */
#include "visitors.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <system_error>
#include <utility>

namespace serve {
namespace {

// Each byte gives two digits, so the cookie has 32: a byte of 167 becomes "a7", from 167 / 16 = 10
// and 167 % 16 = 7.
std::string randomCookie() {
  unsigned char bytes[16];
  if (getentropy(bytes, sizeof bytes) != 0) throw std::system_error(errno, std::generic_category());
  constexpr char kDigits[] = "0123456789abcdef";
  std::string cookie;
  for (const unsigned char byte : bytes) cookie += {kDigits[byte / 16], kDigits[byte % 16]};
  return cookie;
}

const std::string kFolderName = "gantt_serve_";

// Below 0 when another process has it, or another user, or when it has gone.
int lockFolder(const std::filesystem::path& path) {
  const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
  struct stat status {};
  // The order matters: a folder can be removed between opening and locking, and its descriptor can
  // still be locked then. Only a look at the path after locking shows that.
  const bool isOurs = folder >= 0 && flock(folder, LOCK_EX | LOCK_NB) == 0 &&
                      fstat(folder, &status) == 0 && status.st_uid == geteuid() &&
                      std::filesystem::exists(path);
  if (folder >= 0 && !isOurs) close(folder);
  return isOurs ? folder : -1;
}

// That many are painted at a time. Each takes up to 84 MB meanwhile.
std::counting_semaphore<> largePictures(3);
// Printed or exported at a time. An EMF file takes up to 200 MB while it is drawn.
std::counting_semaphore<> printouts(2);

}  // namespace

TemporaryFolder::TemporaryFolder() {
  // A process that looks for leftovers may take it before it is locked.
  do {
    // mkdtemp replaces the X's in place, so path_ then holds the real name.
    path_ = std::filesystem::temp_directory_path() / (kFolderName + "XXXXXX");
    if (!mkdtemp(path_.data())) throw std::system_error(errno, std::generic_category());
    lock_ = lockFolder(path_);
  } while (lock_ < 0);
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  // Removed while still locked, so that no other process takes it for a leftover meanwhile.
  std::filesystem::remove_all(path_, ignored);
  close(lock_);
}

void TemporaryFolder::removeLeftovers() {
  std::error_code ignored;
  for (const auto& entry :
       std::filesystem::directory_iterator(std::filesystem::temp_directory_path(), ignored)) {
    if (!entry.path().filename().string().starts_with(kFolderName)) continue;
    // This also fails for folders in use by this very process, as flock sets separately opened
    // descriptors against each other.
    const int lock = lockFolder(entry.path());
    if (lock < 0) continue;
    std::filesystem::remove_all(entry.path(), ignored);
    close(lock);
  }
}

void PictureSize::read(const gantt::YcRequest& form) {
  const auto take = [&](const char* name, int64_t& greatest) {
    const auto found = form.find(name);
    if (found == form.end()) return;
    const std::string& text = found->second;
    // Stays 0 for text that is no number or doesn't fit, such as "40000", and the maximum then
    // keeps the former value.
    int16_t value = 0;  // the chart refuses greater ones
    std::from_chars(text.data(), text.data() + text.size(), value);
    greatest = std::max<int64_t>(greatest, value);
  };
  take("gantt.width", width_);
  take("gantt.height", height_);
  take("gantt.ratio", ratio_);
}

// The ratio is in percent and counts for both sides, hence 100 * 100 on the right. 1200 x 600 at
// 200 gives 28.8 billion, below the limit of 40.96 billion; 1600 x 900 at 200 gives 57.6 billion
// and is large. Four factors of at most 32767 fit into 64 bits.
bool PictureSize::isLarge() const {
  constexpr int64_t kUsual = 2560 * 1600;
  return width_ * ratio_ * height_ * ratio_ > kUsual * 100 * 100;
}

Visitor::Visitor(gantt::YcGantt chart)
    : chart_(std::move(chart)), largePicture_(largePictures), printout_(printouts) {
  chart_.SetDialogFolder(folder_.path());
  chart_.SetInputSource([this](std::optional<Time> until) { return waitInDialog(until); });
  // Started last, since the worker uses the other members at once.
  thread_ = std::thread([this] { work(); });
}

Visitor::~Visitor() {
  {
    // Set under the mutex, or the worker could miss the notification between its check and its
    // wait.
    const std::lock_guard lock(mutex_);
    ended_ = true;
  }
  arrived_.notify_one();
  thread_.join();
}

void Visitor::addPage(const std::string& name) {
  constexpr std::size_t kMost = 100;
  const std::lock_guard lock(mutex_);
  pages_.push_back(name);
  if (pages_.size() > kMost) pages_.pop_front();
}

bool Visitor::hasPage(const std::string& name) {
  const std::lock_guard lock(mutex_);
  return std::ranges::count(pages_, name) > 0;
}

// Must not be called on the worker's own thread, which would wait for itself. The future is
// fetched before unlocking, because the worker may move the entry away right after.
Reply Visitor::ask(Input input, gantt::YcRequest form) {
  std::unique_lock lock(mutex_);
  if (queue_.size() >= kMostWaitingInputs) throw TooBusy("Too many requests are waiting.");
  std::future<Reply> reply =
      queue_.emplace_back(Waiting{std::move(input), std::move(form), {}}).reply.get_future();
  lock.unlock();
  arrived_.notify_one();
  return reply.get();
}

void Visitor::work() {
  while (const std::optional<Input> input = nextInput()) {
    try {
      // Mouse and keys for a dialog may still come when that has just been closed.
      const Call* const call = std::get_if<Call>(&*input);
      std::string reply = call ? (*call)(chart_) : chart_.HandleRequest({{"gantt.cmd", "paint"}});
      answer(fileOr(std::move(reply)));
    } catch (const std::bad_alloc&) {
      // Set before the exception is handed over, so that whoever receives it already finds the
      // visitor marked as failed.
      hasFailed_ = true;
      reply_.set_exception(std::current_exception());
    } catch (...) {
      reply_.set_exception(std::current_exception());
    }
  }
}

// The page could not be told of a tool tip that appears, so it is the one to send the idle input.
std::optional<gantt::YcInput> Visitor::waitInDialog(std::optional<Time> until) {
  const bool isPrinting = until && *until <= std::chrono::steady_clock::now();
  std::optional<gantt::YcInput> input = inputForDialog(until, !isPrinting);
  // Taken only after the input, because fetching one gives up both places.
  if (isPrinting) {
    printout_.leave();  // others get their turn between the pages
    printout_.take();
  }
  return input;
}

// Returns nothing when the visit has ended, and an empty input when printing should simply go on.
// A call that arrives here is dropped, but the next round still answers it with the state of the
// dialog.
std::optional<gantt::YcInput> Visitor::inputForDialog(std::optional<Time> until, bool mayWait) {
  for (;;) {
    if (isAwaited_) {
      std::string reply = chart_.DialogReply(until, form_);
      answer(mayWait ? fileOr(std::move(reply)) : std::move(reply));
    }
    largePicture_.leave();  // to whoever prints for long it is of no use
    if (!mayWait && !hasInput()) return gantt::YcInput();
    const std::optional<Input> input = nextInput();
    if (!input) return {};
    if (const auto* const own = std::get_if<gantt::YcInput>(&*input)) return *own;
  }
}

void Visitor::answer(Reply reply) {
  isAwaited_ = false;
  // Leaves a fresh promise behind, so a call that ends with nobody waiting can still set its
  // result without an error.
  std::exchange(reply_, {}).set_value(std::move(reply));
}

// What a dialog has saved is sent at once, also while that stays open. So files neither pile up,
// nor can a visitor have his own exports for pictures in the next one.
Reply Visitor::fileOr(std::string reply) {
  // Taken only if somebody waits for the reply; otherwise the file would leave the folder and be
  // lost.
  std::optional<SavedFile> file = isAwaited_ ? takeFile() : std::nullopt;
  return file ? Reply(std::move(*file)) : Reply(std::move(reply));
}

std::optional<SavedFile> Visitor::takeFile() {
  const std::filesystem::directory_iterator first(folder_.path());
  if (first == std::filesystem::directory_iterator()) return {};
  SavedFile taken{first->path().filename(), first->file_size(),
                  std::make_shared<std::ifstream>(first->path(), std::ios::binary)};
  // The stream is open already, so the contents stay readable until it is closed.
  std::filesystem::remove(first->path());
  return taken;
}

bool Visitor::hasInput() {
  const std::lock_guard lock(mutex_);
  // The end counts as input, so that a long printout notices it too.
  return ended_ || !queue_.empty();
}

std::optional<Visitor::Input> Visitor::nextInput() {
  largePicture_.leave();
  printout_.leave();
  std::unique_lock lock(mutex_);
  arrived_.wait(lock, [this] { return ended_ || !queue_.empty(); });
  if (ended_) return {};
  Waiting next = std::move(queue_.front());
  queue_.pop_front();
  reply_ = std::move(next.reply);
  form_ = std::move(next.form);
  isAwaited_ = true;
  // Unlocked before a place is taken, which may block for long: others can still queue inputs
  // meanwhile.
  lock.unlock();
  size_.read(form_);
  if (size_.isLarge()) largePicture_.take();
  return std::move(next.input);
}

// Reserves an entry without a visitor first, so that the limits hold while the chart is being
// made.
std::string Visitors::admit(const std::string& address, Time now) {
  const std::string cookie = randomCookie();
  reserve(cookie, address, now);
  std::shared_ptr<Visitor> visitor;
  try {
    visitor = std::make_shared<Visitor>(makeChart_());  // without the lock, as this takes a while
  } catch (...) {
    const std::lock_guard lock(mutex_);
    visits_.erase(cookie);
    throw;
  }
  const std::lock_guard lock(mutex_);
  const auto reserved = visits_.find(cookie);
  // The entry may have been removed for idleness or for a newcomer in the meantime.
  if (reserved == visits_.end()) throw NoRoom("Another visitor has come first.");
  reserved->second.visitor = std::move(visitor);
  return cookie;
}

// Makes room in steps, each only if the table is still full: long idle visits go first, then those
// idle for two minutes, then one of a crowded address. The share applies even when places are
// free.
void Visitors::reserve(const std::string& cookie, const std::string& address, Time now) {
  std::vector<Visit> ended;  // after the lock: one may still be busy, and the others needn't wait
  const std::lock_guard lock(mutex_);
  takeIdleVisits(ended, now);
  if (visits_.size() >= kMost) takeIdleVisits(ended, now, kIdleWhileOthersWait);
  if (visits_.size() >= kMost) takeFromMany(ended, address, now);
  if (visits_.size() >= kMost || countOf(address) >= shareOfAddress_) {
    throw NoRoom("There are too many visitors. Please come back later.");
  }
  visits_.emplace(cookie, Visit{nullptr, address, now});
}

std::shared_ptr<Visitor> Visitors::find(const std::string& cookie, Time now) {
  std::vector<Visit> ended;  // after the lock
  const std::lock_guard lock(mutex_);
  takeIdleVisits(ended, now);
  const auto found = visits_.find(cookie);
  if (found == visits_.end()) return nullptr;
  if (found->second.visitor && found->second.visitor->hasFailed()) {
    ended.push_back(std::move(found->second));
    visits_.erase(found);
    return nullptr;
  }
  found->second.lastSeen = now;
  return found->second.visitor;
}

std::size_t Visitors::countOf(const std::string& address) const {
  return std::ranges::count_if(visits_,
                               [&](const auto& one) { return one.second.address == address; });
}

// Needs at least one visit in the table. If the largest share is 8, a newcomer's address with 6
// gets a place, as 8 > 7, but one with 7 doesn't. Nothing is taken if the chosen visit was seen
// less than ten seconds ago.
void Visitors::takeFromMany(std::vector<Visit>& ended, const std::string& newcomer, Time now) {
  const auto goesBefore = [&](const auto& one, const auto& other) {
    const std::size_t share = countOf(one.second.address), its = countOf(other.second.address);
    return share != its ? share > its : one.second.lastSeen < other.second.lastSeen;
  };
  const auto first = std::ranges::min_element(visits_, goesBefore);
  if (countOf(first->second.address) <= countOf(newcomer) + 1) return;
  if (now - first->second.lastSeen < kPauseOfMany) return;
  ended.push_back(std::move(first->second));
  visits_.erase(first);
}

void Visitors::takeIdleVisits(std::vector<Visit>& ended, Time now, std::chrono::minutes longest) {
  std::erase_if(visits_, [&](auto& one) {
    const bool isIdle = now - one.second.lastSeen >= longest;
    // Moved out rather than destroyed here, since destroying a visitor joins its thread and the
    // caller holds the mutex.
    if (isIdle) ended.push_back(std::move(one.second));
    return isIdle;
  });
}

}  // namespace serve
