/*
 * Drives the file and print dialogs as a user would. A Script is filled first with clicks, keys
 * and expected messages; then chooseFile() or choosePrinter() runs the dialog on the same Desktop,
 * and the steps are played while it is open. The dialog's return value is checked at the end, and
 * it is empty after a cancel. That is why the user's steps stand above the call they belong to.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "platform/ui/controls/common/file_dialog.h"
#include "platform/ui/controls/common/print_dialog.h"
#include "support/controls/script.h"

namespace controls {
namespace {

namespace fs = std::filesystem;
using platform::DeviceSettings;

struct FileDialogs : testing::Test {
  FileDialogs() {
    std::string name = testing::TempDir() + "files_XXXXXX";
    // Links in the path of the temporary folder are resolved here, so that the paths the dialogs
    // return can be compared directly.
    outside = fs::canonical(mkdtemp(name.data()));
    request.folder = outside / "plans";
    fs::create_directories(request.folder / "old");
    // Shares its beginning with "plans", so a check that only compared the start of the paths as
    // text would take it for a part of the folder.
    fs::create_directory(outside / "plans2");
    for (const char* file :
         {"x.ini", "plans2/x.ini", "plans/a.ini", "plans/b.csv", "plans/old/C.INI"}) {
      std::ofstream(outside / file) << "x";
    }
    fs::create_symlink(outside / "x.ini", request.folder / "link.ini");
    // The target does not exist, but saving through the link would create it outside the folder.
    fs::create_symlink(outside / "new.ini", request.folder / "dangling.ini");
    fs::create_directory_symlink(outside, request.folder / "up");
    fs::create_symlink("loop.ini", request.folder / "loop.ini");
    // A backslash is an ordinary character in a file name here, so this link leads to the file
    // made below, which lies in the folder itself.
    fs::create_symlink("..\\x.ini", request.folder / "disguised.ini");
    std::ofstream(request.folder / "..\\x.ini") << "x";
  }
  ~FileDialogs() override { fs::remove_all(outside); }

  // Returns a function, because the list has a place on the desktop only once the dialog is open.
  // Rows are 24 apart: entry(1) is 14 + 24 = 38 below the top of the list.
  std::function<Point()> entry(int index) {
    return [=, this] {
      const Rect list = user.find(u"Files:").boundsOnDesktop();
      return Point{list.x + 20, list.y + 14 + 24 * index};
    };
  }

  fs::path outside;
  FileRequest request{
      .folder = {}, .types = {{u"Configurations (*.ini)", {u"ini"}}, {u"Data (*.csv)", {u"csv"}}}};
  Desktop desktop;
  support::Script user{desktop};
};

TEST_F(FileDialogs, AreWalkedWithMouseOrKeys) {
  user.doubleClickAt(entry(0)).doubleClickAt(entry(1));
  // The capitals in C.INI must not hide it from the type "ini".
  EXPECT_EQ(chooseFile(desktop, request).value().path, request.folder / "old/C.INI");

  user.key(keyOf('T'), {.alt = true})
      .key(Key::down)
      .key(keyOf('F'), {.alt = true})
      .key(Key::end)
      .key(Key::enter);
  const ChosenFile chosen = chooseFile(desktop, request).value();
  EXPECT_EQ(chosen.path, request.folder / "b.csv");
  EXPECT_EQ(chosen.type, 1);
}

TEST_F(FileDialogs, RefuseAllThatLeadsOutside) {
  // Saving accepts names that don't exist yet, so a name such as "none/../up/new.ini" has to be
  // refused for where it leads and not because it is missing.
  request.purpose = FileRequest::Purpose::save;
  for (const char16_t* name :
       {u"../x.ini", u"/etc/passwd", u"link.ini", u"link", u"dangling.ini", u"up/x.ini", u"up",
        u"../plans2/x.ini", u"none/../up/new.ini", u"..", u"..\\x.ini", u"old\\..\\..\\new.ini",
        u"disguised.ini", u"loop.ini", u"../plans/a.ini"}) {
    // The dialog stays open after a refusal, so one run takes all the names. Even "../plans/a.ini"
    // is refused, though it leads back into the folder.
    user.type(u"File name:", name).key(Key::enter).expectMessage(u"within this folder");
  }
  user.key(Key::escape);
  EXPECT_FALSE(chooseFile(desktop, request));

  request.folder.clear();
  user.expectMessage(u"no folder");
  EXPECT_FALSE(chooseFile(desktop, request));
}

TEST_F(FileDialogs, AskBeforeOverwritingAndOpenOnlyWhatExists) {
  user.type(u"File name:", u"new")
      .click(u"Open")
      .expectMessage(u"\"new.ini\" was not found")
      .click(u"Cancel");
  EXPECT_FALSE(chooseFile(desktop, request));

  request.purpose = FileRequest::Purpose::save;
  // The ending is added before the check, so "a" meets a.ini. After the answer No the dialog goes
  // on, and the next name can be typed.
  user.type(u"File name:", u"a").click(u"Save").expectMessage(u"exists already", u"No");
  user.type(u"File name:", u"none/new").click(u"Save").expectMessage(u"can't be written");
  user.type(u"File name:", u"old/new").click(u"Save");
  EXPECT_EQ(chooseFile(desktop, request).value().path, request.folder / "old/new.ini");
}

TEST_F(FileDialogs, KeepTheNameToSaveThroughFoldersAndTypes) {
  request.purpose = FileRequest::Purpose::save;
  // Only the last part of the proposed name is used. The folder chosen in the list and the ending
  // of the new type then make it old/next.csv.
  request.name = u"/srv/private/next.ini";
  user.doubleClickAt(entry(0)).click(u"File type:").key(Key::down).key(Key::enter);
  user.key(keyOf('F'), {.alt = true}).key(Key::enter);
  EXPECT_EQ(chooseFile(desktop, request).value().path, request.folder / "old/next.csv");
}

TEST_F(FileDialogs, ASavedFileHasTheEndingOfItsType) {
  request.purpose = FileRequest::Purpose::save;
  // Another ending is kept as part of the name and the type's own is added, so the message shows
  // the full name.
  user.type(u"File name:", u"plan.pdf").click(u"Save").expectMessage(u"\"plan.pdf.ini\"");
  EXPECT_EQ(chooseFile(desktop, request).value().path, request.folder / "plan.pdf.ini");
}

TEST(PageRanges, AreReadWholeOrNotAtAll) {
  // With 9 pages, blanks around numbers and signs are dropped and a range of one page is written
  // as a single number. One bad part spoils the whole text: a page 0 or 10, a range that runs
  // backwards or lacks an end, or a number too large for an int.
  EXPECT_EQ(writePageRanges(readPageRanges(u" 1 - 3,7 ,9-9", 9).value()), u"1-3, 7, 9");
  for (const char16_t* text :
       {u"", u"0", u"10", u"3-2", u"1-", u"-2", u"1,", u"1 2", u"1-2-3", u"x", u"99999999999"}) {
    EXPECT_FALSE(readPageRanges(text, 9));
  }
}

const platform::Printers kPrinters({{.name = u"Office"}, {.name = u"Plotter", .canColor = false}});

TEST(PrintDialogs, GiveWhatThePrinterCanDo) {
  Desktop desktop;
  support::Script user(desktop);
  user.key(Key::down).click(u"Landscape").click(u"Pages").type(u"Page numbers", u"1, 7");
  // Page 7 of 6 and then 0 copies are refused, and the corrected text is typed straight into the
  // field at fault.
  user.click(u"Print").expectMessage(u"from 1 to 6").type(u"1-2, 5");
  user.type(u"Copies:", u"0").click(u"Print").expectMessage(u"from 1 to 999").type(u"4");
  user.key(Key::enter);
  const PrintChoice choice =
      choosePrinter(desktop, kPrinters, {.pageCount = 6, .selection = true}, {}).value();
  EXPECT_EQ(choice.printer, u"Plotter");
  // The second printer can't print in colour, so the result is monochrome without the user
  // choosing it.
  EXPECT_EQ(choice.settings,
            (DeviceSettings{DeviceSettings::landscape, 9, DeviceSettings::monochrome, 4}));
  EXPECT_EQ(choice.scope, PrintChoice::Scope::pages);
  EXPECT_EQ(choice.pages, (std::vector<PageRange>{{1, 2}, {5, 5}}));
}

TEST(DialogThreads, RunAtOnce) {
  std::vector<std::jthread> threads;
  // Each thread has its own Desktop and Script and shares just the constant printers. The vector
  // joins the threads when the test ends.
  for (int pages = 1; pages <= 8; ++pages) {
    threads.emplace_back([pages] {
      Desktop desktop;
      support::Script user(desktop);
      // Paints while the list of papers is open, so that drawing runs in several threads too.
      // Escape closes just the list, and Print can still be clicked.
      user.click(u"Paper:").look([&] {
        platform::Bitmap picture(desktop.size.width, desktop.size.height);
        desktop.paint(*platform::BitmapContext(picture).graphics());
      });
      user.key(Key::escape).click(u"Print");
      EXPECT_EQ(choosePrinter(desktop, kPrinters, {.pageCount = pages}, {}).value().pages[0].last,
                pages);
    });
  }
}

}  // namespace
}  // namespace controls
