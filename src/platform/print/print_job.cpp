/*
 * Draws a job's pages into a PDF and, unless the caller names a file, hands that PDF to "lp". The
 * constructor opens the output and lends the document's Graphics to the PrinterContext; the
 * destructor takes it back, so the context has to outlive the job. Between them, startPage() and
 * endPage() enclose each page, and end() finishes the job.
 */
#include "platform/print/print_job.h"

#include <fcntl.h>
#include <spawn.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>
#include <vector>

#include "platform/utf8.h"

namespace platform {
namespace {

[[noreturn]] void fail(int error, const std::string& what) {
  throw std::system_error(error, std::generic_category(), what);
}

// Runs a program without a shell, so that no character of an argument has a meaning. What it prints
// is dropped, except for errors.
void run(std::vector<std::string> arguments) {
  // The pointers lead into `arguments`, which must stay unchanged until the spawn; the null
  // pointer marks the end of the list.
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  posix_spawn_file_actions_t files;
  ::posix_spawn_file_actions_init(&files);
  ::posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  pid_t process = 0;
  const int error =
      ::posix_spawnp(&process, pointers[0], &files, nullptr, pointers.data(), environ);
  ::posix_spawn_file_actions_destroy(&files);
  if (error != 0) fail(error, arguments[0]);

  int status = 0;
  // A signal can interrupt the wait with EINTR while the child still runs, so this waits again.
  while (::waitpid(process, &status, 0) < 0) {
    if (errno != EINTR) fail(errno, arguments[0]);
  }
  // Not zero after an exit code other than 0 and also after death by a signal; both become EIO.
  if (status != 0) fail(EIO, arguments[0]);
}

}  // namespace

class PrintJob::SpoolFolder {
 public:
  SpoolFolder() {
    // mkdtemp() replaces the six X in `name` itself, so the path is kept only after the call.
    std::string name = (std::filesystem::temp_directory_path() / "print-XXXXXX").string();
    if (::mkdtemp(name.data()) == nullptr) fail(errno, name);
    path_ = name;
  }
  ~SpoolFolder() {
    // With an error code remove_all() reports failures there instead of throwing out of a
    // destructor.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  SpoolFolder(const SpoolFolder&) = delete;
  SpoolFolder& operator=(const SpoolFolder&) = delete;

  std::filesystem::path document() const { return path_ / "document.pdf"; }

 private:
  std::filesystem::path path_;
};

// Members are initialized in the order of their declaration, and each needs the one before: file_
// asks spool_ for its path, and document_ writes through file_. The document gets title_, as
// `title` has been moved from by then.
PrintJob::PrintJob(PrinterContext& printer, std::u16string title,
                   const std::filesystem::path& output)
    : printer_(printer),
      title_(std::move(title)),
      spool_(output.empty() ? std::make_unique<SpoolFolder>() : nullptr),
      file_(spool_ ? spool_->document() : output),
      document_(
          [this](std::span<const std::byte> bytes) { file_.write(bytes.data(), bytes.size()); },
          title_, printer.printer().dpi) {
  printer_.graphics_ = &document_.graphics();
}

PrintJob::~PrintJob() { printer_.graphics_ = nullptr; }

void PrintJob::startPage() {
  const int margin = printer_.printer().unprintableMargin;
  document_.startPage(printer_.sheet(), {margin, margin});
}

void PrintJob::endPage() { document_.endPage(); }

void PrintJob::end() {
  // The order matters: the PDF must be complete before the file is committed, and committed before
  // lp opens it by its path.
  document_.finish();
  file_.commit();
  if (spool_) print();
}

void PrintJob::print() const {
  const DeviceSettings& settings = printer_.settings();
  std::vector<std::string> arguments{"lp",
                                     "-d",
                                     toUtf8(printer_.printer().name),
                                     "-t",
                                     toUtf8(title_),
                                     "-n",
                                     std::to_string(settings.copies),
                                     "-o",
                                     "media=" + printer_.printer().mediaOf(*settings.paper)};
  // For colour nothing is passed, which leaves the choice to the spooler's own setting.
  if (settings.colorMode == DeviceSettings::monochrome) {
    arguments.insert(arguments.end(), {"-o", "print-color-mode=monochrome"});
  }
  arguments.push_back(spool_->document().string());
  // Returns after lp has exited, so the spool folder is still there while lp reads the document.
  run(std::move(arguments));
}

}  // namespace platform
