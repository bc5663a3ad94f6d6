/*
 * Runs the same checks on every dialog that rows() lists, each on a fresh sample chart. Layout
 * tests go through the tab pages by way of forEachPage(); the others compare the settings and the
 * rendered picture before and after, or feed random or awkward input. Input comes from the source
 * of the desktop, which has to be in place before a row is opened, because opening returns only
 * when the dialog is closed. What open() returns tells whether something was changed.
 */
#include "support/controls/gallery.h"

#include <gtest/gtest.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <sstream>

#include "platform/ui/controls/tabs.h"
#include "platform/utf8.h"
#include "support/controls/script.h"
#include "support/ui/grids.h"
#include "ui/gallery/random_program.h"
#include "ui/gallery/random_user.h"
#include "ui/gallery/rows.h"

namespace gallery {

// Stands outside the unnamed namespace so that GoogleTest finds it by argument-dependent lookup.
// The name also becomes the end of the test's name, so it has to be unique and made of letters,
// digits and underscores.
void PrintTo(const Row& row, std::ostream* out) { *out << row.name; }

namespace {

using namespace controls;
using support::Script;

constexpr Size kSmallestScreen{1280, 800};
constexpr Size kPhone{390, 700};

// Opens the dialog, and shows it to the visitor once for each tab page, under the name of a
// picture.
void forEachPage(const Row& row, double fontSize,
                 const std::function<void(TopWindow&, const std::string& name)>& visit,
                 Size screen = kSmallestScreen) {
  Sample sample;
  sample.chart.SetSize(screen.width, screen.height);
  sample.chart.YcErrorOccurred([](auto&) { ADD_FAILURE() << "an error has occurred"; });
  Desktop& desktop = sample.desktop();
  desktop.theme = Theme(u"Arial", fontSize);
  desktop.size = screen;
  Script user(desktop);
  // Queued now and run when row.open() below has brought up the dialog, which is then the topmost
  // window.
  user.look([&] {
    TopWindow& dialog = *desktop.windows().back();
    const std::string name = "dialogs/" + row.name;
    // Counts on over all tab controls of the dialog, so two of them with two pages each give
    // pictures _1 to _4 and none overwrites another.
    int pages = 0;
    for (Control* const control : dialog.descendants()) {
      const auto* const tabs = dynamic_cast<Tabs*>(control);
      for (int page = 0; tabs && page < tabs->pageCount(); ++page) {
        Control& tab = *tabs->children()[page];
        SCOPED_TRACE(platform::toUtf8(tab.caption));
        tab.activate();
        // Lays the newly shown page out, so that the visitor does not measure the former one.
        desktop.update();
        visit(dialog, name + '_' + std::to_string(++pages));
      }
    }
    // A dialog without tabs is visited once, and its picture gets no number.
    if (pages == 0) visit(dialog, name);
  });
  user.leave();
  // Catches what is written to stderr from the opening to the closing of the dialog. The dialog is
  // left without OK, so open() must report no change.
  testing::internal::CaptureStderr();
  EXPECT_FALSE(row.open(sample));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "the engine has complained";
}

// The settings and the picture, which tells of the records.
auto stateOf(Sample& sample) {
  return std::pair(sample.chart.ConfigurationStorage(), sample.chart.RenderPng());
}

Point onPrimaryButton(TopWindow& dialog) {
  for (Control* const control : dialog.descendants()) {
    const auto* const button = dynamic_cast<Button*>(control);
    if (button && button->role == Button::Role::primary) return support::middleOf(*button);
  }
  throw std::runtime_error("it has no primary button");
}

using Gallery = testing::TestWithParam<Row>;
// The empty first argument leaves out the prefix of the test names.
INSTANTIATE_TEST_SUITE_P(, Gallery, testing::ValuesIn(rows()), testing::PrintToStringParamName());

TEST_P(Gallery, IsTidyAndFitsTheScreen) {
  forEachPage(GetParam(), Theme::kUsualFontSize, [](TopWindow& dialog, const std::string& name) {
    support::writeGalleryPicture(dialog, name);
    const auto* const own = dynamic_cast<ui::KlBADialog*>(&dialog);
    // A row without an id accepts any dialog. With an id, the topmost window has to be a
    // KlBADialog with that very id.
    EXPECT_TRUE(!GetParam().id || (own && own->id() == GetParam().id)) << "another one has opened";
    EXPECT_LE(dialog.bounds().width, kSmallestScreen.width);
    EXPECT_LE(dialog.bounds().height, kSmallestScreen.height);
    support::expectTidy(dialog);
  });
}

TEST_P(Gallery, IsTidyInALargerFontAndMirrored) {
  forEachPage(GetParam(), 1.5 * Theme::kUsualFontSize,
              [](TopWindow& dialog, const std::string& name) {
                // Mirrored comes first, so that the dialog is back to its usual direction when the
                // next page is visited.
                for (const bool mirrored : {true, false}) {
                  dialog.rightToLeft = mirrored;
                  dialog.desktop()->update();
                  support::writeGalleryPicture(dialog, name + (mirrored ? "_mirrored" : "_large"));
                  support::expectTidy(dialog);
                }
              });
}

TEST_P(Gallery, IsNoWiderThanAPhone) {
  forEachPage(
      GetParam(), Theme::kUsualFontSize,
      [](TopWindow& dialog, const std::string& name) {
        support::writeGalleryPicture(dialog, name + "_phone");
        // Just the width is limited here; the height is left unchecked.
        EXPECT_LE(dialog.bounds().width, kPhone.width);
      },
      kPhone);
}

TEST_P(Gallery, ChangesNothingWithoutInput) {
  Sample sample;
  const auto before = stateOf(sample);
  // No script exists yet, so the desktop has no input to offer, and the dialog has to give up by
  // itself.
  EXPECT_FALSE(GetParam().open(sample)) << "without a source";

  Script user(sample.desktop());
  user.key(Key::escape);
  EXPECT_FALSE(GetParam().open(sample));
  EXPECT_TRUE(stateOf(sample) == before) << "after Escape";

  // In these rows OK does something by itself, so the comparison after OK makes no sense for them.
  if (GetParam().ok == Row::Ok::acts) return;
  user.clickAt([&] { return onPrimaryButton(*sample.desktop().windows().back()); });
  // The result is ignored on purpose: OK may report a change, as long as settings and picture stay
  // the same.
  GetParam().open(sample);
  EXPECT_TRUE(stateOf(sample) == before) << "after OK";
}

// Always the same input, unless --gtest_random_seed asks for another.
TEST_P(Gallery, SurvivesRandomInput) {
  for (const char* const configuration : {"", support::kInHours}) {
    Sample sample(configuration);
    RandomUser user(sample.desktop(), 1000, GTEST_FLAG_GET(random_seed));
    // One opening seldom uses up all inputs, since the random user may close the dialog. It is
    // opened again until none are left.
    while (const int left = user.inputsLeft()) {
      const auto before = stateOf(sample);
      const bool mayChange = GetParam().ok == Row::Ok::acts || GetParam().commitsOnTheWay;
      if (!GetParam().open(sample) && !mayChange) {
        EXPECT_TRUE(stateOf(sample) == before) << "without OK";
      }
      // An opening that takes no input would make this loop endless, so the test stops there.
      ASSERT_LT(user.inputsLeft(), left) << "it no longer opens";
      ASSERT_TRUE(sample.desktop().windows().empty());
    }
    EXPECT_FALSE(sample.chart.RenderPng().empty());
  }
}

TEST_P(Gallery, LetsTheProgramGoOnMeanwhile) {
  Sample sample;
  Desktop& desktop = sample.desktop();
  RandomUser user(desktop, 600, GTEST_FLAG_GET(random_seed));
  RandomProgram program(sample.chart, GTEST_FLAG_GET(random_seed));
  std::size_t windows = 0;
  // Wraps the source that the random user has put in place. The former one is copied into next
  // before the assignment, and it still supplies the input after the program has had its turn.
  desktop.source = [&, next = desktop.source](auto until) {
    program.check();
    // True when a window has opened since the last call: exchange() gives the former count and
    // stores the present one. From 1 to 2 it is true, from 2 to 1 it is not.
    if (std::exchange(windows, desktop.windows().size()) < desktop.windows().size())
      program.forgetAdded();
    // Program and user take turns by the number of inputs left: at 600 the program writes, at 598
    // a cell is filled, at 596 the program writes again.
    if (user.inputsLeft() % 4 == 0) program.write();
    if (user.inputsLeft() % 4 == 2) user.fillSomeCell();
    return next(until);
  };
  while (user.inputsLeft() > 0) {
    // Starts from zero again, so that the first window of this opening counts as a new one.
    windows = 0;
    GetParam().open(sample);
    program.check();
    ASSERT_TRUE(desktop.windows().empty());
  }
  program.checkFormerNames();
  EXPECT_FALSE(sample.chart.RenderPng().empty());
}

// Notices when somebody opens a file.
class FileWatch {
 public:
  explicit FileWatch(const std::string& file) {
    if (::inotify_add_watch(events_, file.c_str(), IN_OPEN) < 0)
      throw std::runtime_error("no watch on " + file);
  }
  ~FileWatch() { ::close(events_); }
  // A copy would close the same descriptor a second time.
  FileWatch(const FileWatch&) = delete;

  bool wasOpened() const {
    char event[4096];
    // Without an event, read() fails at once and gives -1, so the answer is false. Reading takes
    // the events out, so a second call tells only of later ones.
    return ::read(events_, event, sizeof event) > 0;
  }

 private:
  // Set before the body of the constructor runs, which adds the watch to it. Without IN_NONBLOCK,
  // wasOpened() would wait for an event.
  int events_ = ::inotify_init1(IN_NONBLOCK);
};

// Types a text into every field and every cell of the topmost dialog that takes one, page by page,
// and presses its primary button. What is refused is left as it was.
void typeEverywhere(Script& user, Desktop& desktop, const Text& text) {
  using Inputs = Script::Inputs;
  TopWindow& dialog = *desktop.windows().back();
  const auto press = [](Key key) { return Input{.kind = Input::Kind::keyDown, .key = key}; };
  const Input all{.kind = Input::Kind::keyDown, .held = {.control = true}, .key = keyOf('A')};
  const Input typed{.kind = Input::Kind::text, .text = text};
  // Escape is pressed only if a message lies over the dialog or the cell is still being edited;
  // otherwise it would close the dialog itself. Two rounds are needed when both are the case: the
  // first closes the message, the second ends the editing.
  const auto dismiss = [=, &user, &desktop, &dialog](ui::KlBAGridCtrl* grid) {
    for (int times = 0; times < 2; ++times) {
      user.step([=, &desktop, &dialog] {
        const bool isOpen = !desktop.windows().empty();
        const bool hasMessage = isOpen && desktop.windows().back() != &dialog;
        return hasMessage || (isOpen && grid && grid->isEditing()) ? Inputs{press(Key::escape)}
                                                                   : Inputs();
      });
    }
  };
  const auto typeInto = [=, &user, &desktop](Control& control) {
    if (auto* const edit = dynamic_cast<Edit*>(&control)) {
      user.step([=] { return edit->focus(), Inputs{all, typed}; });
      // The former text is read now, before the typing is played. It is put back if store()
      // returns something true.
      user.look([edit, former = edit->text()] {
        if (edit->store()) edit->setText(former);
      });
    }
    auto* const grid = dynamic_cast<ui::KlBAGridCtrl*>(&control);
    for (int cell = 0; grid && cell < grid->getNoOfRows() * grid->getNoOfColumns(); ++cell) {
      // Counts through the grid row by row: with 3 columns, cell 7 is column 1 of row 2.
      const ui::CellPosition at{cell % grid->getNoOfColumns(), cell / grid->getNoOfColumns()};
      user.step([=] {
        // Checked again when played, because the inputs before may have changed the grid since the
        // steps were queued.
        const bool isThere = grid->isValidCell(at) && grid->setCurrentCell(at);
        return isThere && !grid->isEditing() ? Inputs{press(Key::f2)} : Inputs();
      });
      user.step([=] {
        // If F2 has not started editing, the cell takes no text, and nothing is typed that could
        // land elsewhere.
        return grid->isEditing() ? Inputs{all, typed, press(Key::enter)} : Inputs();
      });
      dismiss(grid);
    }
  };
  for (Control* const control : dialog.descendants()) {
    // A child of a tab control is a page. It is brought to the front before the typing into the
    // controls that come after it.
    if (auto* const tabs = dynamic_cast<Tabs*>(control->parent())) {
      user.look([control] { control->activate(); });
    }
    typeInto(*control);
  }
  user.key(Key::enter);
  dismiss(nullptr);
}

void openAndTypeEverywhere(const Row& row, Sample& sample, const Text& text) {
  Script user(sample.desktop());
  // The fields are known only when the dialog is open, so the typing is queued from within a
  // look().
  user.look([&] { typeEverywhere(user, sample.desktop(), text); });
  user.leave();
  row.open(sample);
  user.play();
}

// What was taken shows in a new control as well.
TEST_P(Gallery, KeepsOddTextsOrRefusesThem) {
  // The first text has quotes, separators and a format specifier, which could break a line of the
  // CSV file or of the settings. The second is a negative number.
  for (const char16_t* const text : {u"a\",b;c%s|x", u"-1"}) {
    Sample sample;
    gantt::YcGantt& chart = sample.chart;
    chart.BoxCollection().Update();
    chart.YcErrorOccurred([](auto& event) { ADD_FAILURE() << event.Text; });
    openAndTypeEverywhere(GetParam(), sample, text);
    const std::string file = sample.folder / "plan.csv";
    chart.Save(file);
    // A second chart is built from the saved settings and the saved file alone. If a text had been
    // damaged in either of them, the pictures could differ.
    gantt::YcGantt next(chart.ConfigurationStorage());
    next.SetSize(1280, 800);
    next.Open(file);
    EXPECT_TRUE(areSame(next.RenderPng(), chart.RenderPng())) << platform::toUtf8(text);
  }
}

// Whatever a visitor types, the server opens no file outside of the folder for its dialogs.
TEST_P(Gallery, OpensNoFileThatIsTyped) {
  Sample sample;
  const support::ScratchFolder closed;
  const std::string file = closed / "closed.png";
  // A real picture, so that it could be loaded if its path were accepted somewhere.
  support::writeBytes(file, sample.chart.RenderPng());
  // Begins after the file has been written, as writing opens it too.
  const FileWatch watch(file);

  openAndTypeEverywhere(GetParam(), sample, platform::fromUtf8(file));
  // Draws once more, so that a picture named in the settings would be loaded before the watch is
  // asked.
  sample.chart.RenderPng();
  EXPECT_FALSE(watch.wasOpened());
  std::istringstream lines(sample.chart.ConfigurationStorage().Configuration);
  for (std::string line; std::getline(lines, line);) {
    // The key is the part before the equals sign; a line without one counts as a key as a whole.
    const std::string key = line.substr(0, line.find('='));
    for (const char* const ofPictures : {"Graphic", "Bitmap", "Symbol"}) {
      // The path may stay in other settings, such as plain texts, but not under a key that has one
      // of these words in it.
      EXPECT_TRUE(key.find(ofPictures) == key.npos || line.find(file) == line.npos) << line;
    }
  }
}

}  // namespace
}  // namespace gallery
