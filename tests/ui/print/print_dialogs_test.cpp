#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "platform/graphics/device_context.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/label.h"
#include "support/app/chart_fixture.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"
#include "ui/print/preview_pages.h"
#include "ui/print/print_actions.h"

#include "app/settings/print/print_control.h"

namespace ui {
namespace {

using app::PrintAttribute;
using app::PrintDialog;
namespace fs = std::filesystem;

// A chart of two pages across and three down.
struct PrintDialogs : testing::Test {
  PrintDialogs() {
    std::vector<support::Task> tasks;
    for (int n = 1; n <= 40; ++n) tasks.push_back({digitsOf(n), 1 + n % 20, 5 + n % 20});
    plan.load(tasks);
    fs::create_directory(folder);
    print.attach(std::make_unique<app::QuoPrintControl>(plan.holder.getGfClient()));
    print.synchronizeSettings();
    layout().set(PageLayoutAttr::scaling, vocabulary::Scaling::zoom);
    layout().set(PageLayoutAttr::deviceOrientation, 1);
    print.takeOverSettings();
  }
  ~PrintDialogs() override { fs::remove_all(folder); }

  app::QuoPrintControl& printer() { return static_cast<app::QuoPrintControl&>(*print.getPrintObject()); }
  wrapper::GfPageLayout& layout() { return printer().pageLayout(); }
  bool open(PrintDialog dialog) {
    return runPrintAction({desktop, plan.holder, &plan.view, folder}, print, plan.chart(), dialog);
  }
  void printInto(const fs::path& file) {
    user.look([=, this] { layout().set(PageLayoutAttr::outputFile, app::fromPath(file)); });
  }
  void photograph(const char* name) {
    user.look([=, this] {
      support::expectTidy(*desktop.windows().back());
      support::writeGalleryPicture(*desktop.windows().back(), name);
    });
  }

  template <class Kind>
  std::vector<Kind*> all() {
    std::vector<Kind*> found;
    for (Control* const one : desktop.windows().front()->descendants()) {
      if (auto* const wanted = dynamic_cast<Kind*>(one)) found.push_back(wanted);
    }
    return found;
  }
  PreviewPages& pages() { return *all<PreviewPages>().at(0); }
  auto middleOfPage(int index) {
    return [=, this] {
      const Rect page = pages().grid().rectOf(index), window = pages().boundsOnDesktop();
      return Point{window.x + page.x + page.width / 2, window.y + page.y + page.height / 2};
    };
  }
  void expectStatus(const Text& selection, const Text& counts) {
    user.look([=, this] {
      EXPECT_EQ(all<Label>().at(0)->shownText(), selection);
      EXPECT_EQ(all<Label>().at(1)->shownText(), counts);
    });
  }
  Text focusedText() { return dynamic_cast<Edit&>(*desktop.getFocus()).text(); }

  support::ChartFixture plan;
  app::RyPrintControl& print = plan.holder.getPrintControl();
  const fs::path folder = testing::TempDir() + "print-dialogs-" + std::to_string(::getpid());
  Desktop desktop;
  support::Script user{desktop};
};

TEST_F(PrintDialogs, Look) {
  photograph("page_setup");
  user.key(Key::escape);
  open(PrintDialog::pageSetup);
  photograph("print_preview");
  user.click(u"Show single page");
  photograph("print_preview_page");
  user.type(u"Zoom", u"200").key(Key::enter).step([this] {
    return support::Script::Inputs{{.kind = Input::Kind::wheel, .at = support::middleOf(pages()), .notches = 2}};
  });
  photograph("print_preview_zoomed");
  user.type(u"Zoom", u"Auto").key(Key::enter).drag([this] { Point p = middleOfPage(0)(); return Point{p.x-100,p.y-200}; }, {100, 100});
  photograph("print_preview_area");
  user.key(Key::escape);
  open(PrintDialog::preview);
}

}  // namespace
}  // namespace ui
