/*
 * Answers what pages post to a chart and gives the application its settings for that. A post is
 * read into commands, which run one after another against the control, and their outcomes are
 * merged into one; then the picture is painted, if the post wants that, and the reply written. The
 * session owns the control and the state of its web pages, so each step asks it for the control
 * anew. The remaining members read or set that state directly.
 */
#include <algorithm>

#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/views/picture.h"
#include "control/gantt/session.h"
#include "control/web/page_script.h"
#include "control/web/reply.h"

namespace gantt {

using namespace detail;

namespace {

void showAsWanted(DnSessionContent& session, const Post& post) {
  if (post.size) session.setSize(*post.size);
  if (post.pixelRatio) session.setPixelRatio(*post.pixelRatio);
}

// Who turns his phone while he is typing goes on seeing the cell.
void followSize(ActXBaseControl& control, const Post& post, OpenPage& page, const WebPage& web) {
  // The size is remembered even if no cell is being edited, as the exchange comes before that
  // test. A page at 400 x 800 that posts 800 x 400 is news once; the same size posted again isn't.
  // A post without a size leaves the old one.
  const bool isNews = post.size && std::exchange(page.size, post.size) != post.size;
  const std::optional<ShownField>& cell = control.mouse().getInPlaceEditor().getField();
  if (isNews && cell && page.id == web.activePage) cell->scrollIntoView(control.view());
}

// Cursor, tooltip and cell are those of the last command that ran. A message lasts until a later
// command has one of its own, and both flags stay set once they are. If a command closes the
// control, the rest are dropped.
Outcome runAll(DnSessionContent& session, const Post& post, OpenPage& page) {
  Outcome outcome;
  for (const Request& request : post.requests) {
    if (!session.control().isOpen()) break;
    Outcome next = session.control().run(
        [&] { return runRequest(session.control(), request, page, session.webPage()); });
    if (next.message.empty()) next.message = outcome.message;
    next.hasLostValue |= outcome.hasLostValue;
    next.hasRefusedValue |= outcome.hasRefusedValue;
    // Put in front, so that the numbers stay in the order of the commands.
    next.missed.insert(next.missed.begin(), outcome.missed.begin(), outcome.missed.end());
    outcome = next;
  }
  return outcome;
}

std::string answer(DnSessionContent& session, const Post& post, OpenPage& page,
                   const Outcome& outcome) {
  ActXBaseControl& control = session.control();
  WebPage& web = session.webPage();
  control.finishChanges();
  if (!post.paints()) return writeReply(control, web, page, outcome, {});
  const platform::Bitmap picture = paintPicture(control.view(), Windows::shown);
  // A page that doesn't say what it still shows gets no changes in its reply: the whole picture is
  // kept as a PNG, to be fetched by a request of its own.
  if (!post.seen) {
    web.keepPicture(packPng(picture, picture.bounds()));
    return writeReply(control, web, page, outcome, {});
  }
  PictureSums sums(picture);
  const auto places = std::make_shared<const SeenPlaces>(SeenPlaces::of(control.view()));
  const SeenPicture* const seen = page.pictures.find(*post.seen);
  const PictureChanges changes{.picture = picture,
                               .areas = page.pictures.changesSince(*post.seen, sums),
                               .isFirst = post.seen->empty(),
                               .places = seen && *seen->places == *places ? nullptr : places.get()};
  // The name has to be settled before the picture is kept under it. The sums are moved away there,
  // so the changes must have been worked out by then.
  web.namePicture(*post.seen, !changes.areas.empty() || changes.places);
  web.pages.keepPicture(page, *post.seen,
                        {.name = web.getPictureName(), .places = places, .sums = std::move(sums)});
  return writeReply(control, web, page, outcome, changes);
}

// Each command has a frame of its own, and so has the picture: the events come at the end of a
// frame, and their handlers may change the chart, replace the control or destroy the YcGantt.
std::string handle(DnSessionContent& session, const Post& post,
                   const std::function<void()>& action) {
  WebPage& web = session.webPage();
  // The page becomes the first of the list, which spares its pictures when the others have to give
  // up theirs.
  OpenPage& page = web.pages.visit(post.page);
  page.visitor = post.visitor;
  session.control().run([&] {
    showAsWanted(session, post);
    // Size and pixel ratio come first, then the page's own place; only in that view can the edited
    // cell be scrolled to.
    web.showTo(page, session.control().view());
    followSize(session.control(), post, page, web);
  });
  web.isHandlingRequest = true;
  const OnExit end([&] { web.endRequest(session.control().view()); });
  // After request 7, a 7 or a 6 is a repetition and gets the kept outcome, while 8 runs. A page
  // without a latest request compares as less than any number, so its first one runs. Posts
  // without a number run each time.
  const bool isRepeated = post.number && page.latestRequest >= post.number;
  Outcome outcome = isRepeated ? page.outcome : runAll(session, post, page);
  if (action && !isRepeated) action();
  if (post.paints()) {
    web.tell(outcome.message);
    outcome.message = web.takeMessage();
  }
  if (post.number && !isRepeated) page.latestRequest = post.number;
  // Kept after the message has been taken, so that a repetition has it too.
  if (post.number) page.outcome = outcome;
  return session.control().run([&] { return answer(session, post, page, outcome); });
}

}  // namespace

std::string YcGantt::HandleRequest(const YcRequest& fields) { return HandleRequest(fields, {}); }

std::string YcGantt::HandleRequest(const YcRequest& fields, const std::function<void()>& action) {
  // Held here, so that the session outlives a YcGantt that a handler destroys.
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
  WebPage& web = session->webPage();
  const Post post = readPost(fields, web, {session->getSize(), session->getPixelRatio()});
  std::string reply;
  std::exception_ptr failure;
  try {
    reply = handle(*session, post, action);
  } catch (...) {
    // Marks are returned after a failure too, in a frame of their own, before the caller gets the
    // exception.
    failure = std::current_exception();
  }
  session->control().run([&] { web.returnMarks(session->control().chart()); });
  if (failure) std::rethrow_exception(failure);
  return reply;
}

std::optional<std::string> YcGantt::HandleImageRequest(
    const YcRequest& query, const std::function<const YcGantt*(const std::string& id)>& find) {
  const auto id = query.find(WebPage::kKeyOfId);
  // Without an ID, `find` isn't called; an unknown one gives no picture either.
  const YcGantt* const chart = id == query.end() ? nullptr : find(id->second);
  return chart ? DnSessionContent::of(*chart)->webPage().getPicture() : std::nullopt;
}

std::optional<YcInput> YcGantt::ReadInput(const YcRequest& fields, const std::string& id) {
  return readInput(fields, id);
}

std::optional<YcWebResource> YcGantt::WebResource(std::string_view name) {
  if (name != "gantt.js") return {};
  return YcWebResource{"text/javascript; charset=utf-8", getPageScript()};
}

bool YcGantt::ResizingByPageAllowed() const {
  return DnSessionContent::of(*this)->webPage().mayResize;
}

void YcGantt::SetResizingByPageAllowed(bool on) {
  // Sets the flag and no more: a size that a page has already brought about stays.
  DnSessionContent::of(*this)->webPage().mayResize = on;
}

bool YcGantt::PixelRatioByPageAllowed() const {
  return DnSessionContent::of(*this)->webPage().maySetPixelRatio;
}

void YcGantt::SetPixelRatioByPageAllowed(bool on) {
  DnSessionContent::of(*this)->webPage().maySetPixelRatio = on;
}

bool YcGantt::InteractionModeByPageAllowed() const {
  return DnSessionContent::of(*this)->webPage().maySetMode;
}

void YcGantt::SetInteractionModeByPageAllowed(bool on) {
  DnSessionContent::of(*this)->webPage().maySetMode = on;
}

std::string YcGantt::ID() const { return DnSessionContent::of(*this)->webPage().id; }

void YcGantt::SetID(const std::string& id) {
  // Checked before the old ID is overwritten.
  checkRange(!id.empty(), u"no ID");
  DnSessionContent::of(*this)->webPage().id = id;
}

std::string YcGantt::ImagePageUrl() const {
  return DnSessionContent::of(*this)->webPage().imagePageUrl;
}

void YcGantt::SetImagePageUrl(const std::string& url) {
  DnSessionContent::of(*this)->webPage().imagePageUrl = url;
}

}  // namespace gantt
