/*
 * Answers what the page asks, and turns a visitor's posts into work on that visitor's chart. A
 * request first has to pass the checks of host, origin and method. Files and scripts are then
 * served as they are, while a post to /chart is read as a form, made into a function, and handed
 * to the visitor that its cookie names. Handlers refuse by throwing, and explainFailure() turns
 * exceptions into a status, a text or a line of the log. The handlers refer to the visitors, which
 * have to outlive the server's work.
 */
#include "routes.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <ctime>
#include <iostream>

#include "http/http_server.h"
#include "visitors.h"

namespace serve {
namespace {

using namespace gantt;
using httplib::Request;
using httplib::Response;

enum Status {
  kBadRequest = 400,
  kForbidden = 403,
  kNotFound = 404,
  kGone = 410,
  kTooLarge = 413,
  kTooMany = 429,
  kInternalError = 500,
  kUnavailable = 503,
};

struct Refusal {
  Status status;
  std::string reason = {};  // for the visitor, and for whoever sets up the server
};

struct File {
  const char* path;
  const char* type;
  const char* content;
};

// Each included file supplies the last member. The routes refer to these entries, so they have to
// last as long as the program.
constexpr File kFiles[] = {
    {
        "/",
        "text/html; charset=utf-8",
#include "page/index.html.inc"
    },
    {
        "/page.css",
        "text/css; charset=utf-8",
#include "page/page.css.inc"
    },
    {
        "/page.js",
        "text/javascript; charset=utf-8",
#include "page/page.js.inc"
    },
    {
        "/icon.svg",
        "image/svg+xml",
#include "page/icon.svg.inc"
    },
};

// Who may ask

// Strangers choose them, and may send escapes for the operator's terminal.
std::string quoted(const std::string& header) {
  constexpr std::size_t kLongest = 100;
  std::string text = header.substr(0, kLongest);
  std::ranges::replace_if(
      text, [](char one) { return one < ' ' || one > '~'; }, '?');
  return '"' + text + '"';
}

// A foreign Host is a name that somebody has pointed at this machine, and a foreign Origin is
// another site's page.
void checkSender(const Request& request, std::vector<std::string> origins) {
  // It may listen on all addresses of the machine.
  origins.push_back(originOf(request.local_addr, request.local_port));
  const std::string host = request.get_header_value("Host");
  // The :// in front makes the host match as a whole: ost:8080 doesn't pass for localhost:8080. A
  // missing Host leaves no origin either.
  std::erase_if(origins, [&](const std::string& one) { return !one.ends_with("://" + host); });
  if (origins.empty()) {
    throw Refusal{kForbidden, "This server doesn't know itself as " + quoted(host) +
                                  ". A proxy has to pass on the Host header, and the option "
                                  "--origin has to name its address."};
  }
  const std::string origin = request.get_header_value("Origin");
  // Compared with what the Host has left, so both headers have to name the same origin. A post
  // without an Origin is refused, too; other methods needn't have one.
  if (request.method == "POST" && std::ranges::count(origins, origin) == 0) {
    throw Refusal{kForbidden, "Only pages of " + origins.front() + " may ask for this, and not " +
                                  quoted(origin) + '.'};
  }
}

// Browsers send a cookie to all servers of a host, whatever the port.
std::string cookieNameFor(const Request& request) {
  return "visitor" + std::to_string(request.local_port);
}

std::shared_ptr<Visitor> findVisitor(Visitors& visitors, const Request& request) {
  const std::string name = "; " + cookieNameFor(request) + '=';
  // With the separator put in front, the first cookie is found like the others, and a name that
  // merely ends the same, such as myvisitor8080, isn't.
  const std::string cookies = "; " + request.get_header_value("Cookie");
  const std::size_t found = cookies.find(name);
  if (found == std::string::npos) return nullptr;
  const std::size_t start = found + name.size();
  // Behind the last cookie find() returns npos, and the count, far too large then, is cut to the
  // rest of the text.
  return visitors.find(cookies.substr(start, cookies.find(';', start) - start),
                       std::chrono::steady_clock::now());
}

// Only a page that has just been opened, and shows no chart yet, gets a new one without a word.
std::shared_ptr<Visitor> visitorOf(Visitors& visitors, const Request& request,
                                   const YcRequest& form, Response& response) {
  const auto field = [&form](const char* name) {
    const auto found = form.find(name);
    return found == form.end() ? std::nullopt : std::optional(found->second);
  };
  const std::string page = field("gantt.page").value_or("");
  // True only for a field that is there and empty; a form without it compares unequal.
  const bool begins = field("gantt.seen") == "";
  std::shared_ptr<Visitor> visitor = findVisitor(visitors, request);
  // A page that shows a chart already needs a living visit that knows it, or it would go on with a
  // plan other than the one it shows. A form that names no page passes with the cookie alone.
  if (!begins && (!visitor || !(page.empty() || visitor->hasPage(page)))) {
    throw Refusal{kGone, "The visit had ended. This is a fresh plan."};
  }
  if (!visitor) {
    const auto now = std::chrono::steady_clock::now();
    const std::string cookie = visitors.admit(request.remote_addr, now);
    // Behind a proxy the request itself can come as plain http, so the Origin tells what the
    // browser uses. Over plain http it may drop a Secure cookie, and the visit with it.
    const bool secure = request.get_header_value("Origin").starts_with("https:");
    response.set_header("Set-Cookie", cookieNameFor(request) + '=' + cookie +
                                          "; HttpOnly; SameSite=Strict" +
                                          (secure ? "; Secure" : ""));
    visitor = visitors.find(cookie, now);
  }
  // Lets the later requests of the page pass the test above. A second page with the same cookie
  // joins the same plan.
  if (begins) visitor->addPage(page);
  return visitor;
}

// What is asked

// The library's own reading takes only 8 KiB of a form, and has no limit for a body that comes in
// chunks or compressed.
YcRequest readForm(const Request& request, const httplib::ContentReader& read) {
  if (request.is_multipart_form_data()) throw Refusal{kBadRequest};
  std::string body;
  // Returning false ends the reading. A body of 32768 bytes passes and one more byte doesn't,
  // whatever length the head has told.
  const bool whole = read([&](const char* bytes, std::size_t count) {
    return body.append(bytes, count).size() <= kLargestBody;
  });
  if (!whole) throw Refusal{kTooLarge};
  httplib::Params fields;
  httplib::detail::parse_query_text(body, fields);
  return {fields.begin(), fields.end()};
}

// The buttons of the page

// The marked ones, or else the first.
void editNodes(YcGantt& chart) {
  const YcNodeCollection nodes = chart.NodeCollection();
  // SelectNodes() narrows the collection and returns how many are left, so FirstNode() is the
  // first of those. An empty chart opens no dialog.
  if (nodes.SelectNodes(YcSelectionType::ycSelected) > 0) {
    chart.EditMarkedNodes();
  } else if (nodes.SelectNodes(YcSelectionType::ycAll) > 0) {
    chart.EditNode(nodes.FirstNode());
  }
}

// A folded phase stands for its tasks, as where it is cut.
bool isMarked(const YcGantt& chart, const YcNode& node) {
  if (node.Marked()) return true;
  // Climbs through all levels, so a task counts as marked when a folded phase far above it is. A
  // marked phase that is open doesn't count for its tasks.
  for (YcGroup phase = node.SuperGroup(); phase; phase = phase.SuperGroup())
    if (phase.Collapsed() && chart.NodeByID(phase.ID()).Marked()) return true;
  return false;
}

void deleteMarkedNodes(YcGantt& chart) {
  // Gathered before the first is deleted, as deleting changes the collection, and also the phases
  // by whose marks other nodes are judged.
  std::vector<YcNode> marked;
  for (const YcNode& node : chart.NodeCollection())
    if (isMarked(chart, node)) marked.push_back(node);
  for (const YcNode& node : marked) node.Delete();
}

// Empty when none is marked.
YcNode markedNode(const YcGantt& chart) {
  const YcNodeCollection nodes = chart.NodeCollection();
  return nodes.SelectNodes(YcSelectionType::ycSelected) > 0 ? nodes.FirstNode() : YcNode();
}

// One of the marked node, or else the first. A double click edits that under the pointer.
void editLink(YcGantt& chart) {
  YcLink link;
  if (const YcNode node = markedNode(chart)) {
    link = node.IncomingLinks().FirstLink();
    if (!link) link = node.OutgoingLinks().FirstLink();
  }
  if (!link) link = chart.LinkCollection().FirstLink();
  if (link) chart.EditLink(link);
}

// That of the marked node, or else the first.
void editGroup(YcGantt& chart) {
  const YcNode node = markedNode(chart);
  YcGroup group = node ? node.SuperGroup() : YcGroup();
  if (!group) group = chart.GroupCollection().FirstGroup();
  if (group) chart.EditGroup(group);
}

// Cancelling the first one leaves none behind.
void editDataFilter(YcGantt& chart) {
  if (chart.DataFilter()) return void(chart.DataFilter().Edit());
  const YcFilterCollection filters = chart.FilterCollection();
  const YcFilter filter = filters.Add("Shown tasks");
  filter.Edit() ? chart.SetDataFilter(filter) : void(filters.Remove(filter.Name()));
}

void toggleWorldView(YcGantt& chart) { chart.SetWorldViewVisible(!chart.WorldViewVisible()); }

// The member function is a template argument, so each collection gets a plain function that the
// table below can hold.
template <auto collection>
void administer(YcGantt& chart) {
  (chart.*collection)().AdminElements();
}

// clang-format off
const std::map<std::string, std::function<void(YcGantt&)>> kButtons{
    {"worldview", toggleWorldView},
    {"nodes", editNodes},
    {"delete", deleteMarkedNodes},
    {"editlink", editLink},
    {"editgroup", editGroup},
    {"filter", editDataFilter},
    {"printer", &YcGantt::OpenPrinterSetup},
    {"pagesetup", &YcGantt::OpenPageSetup},
    {"preview", &YcGantt::OpenPrintPreview},
    {"print", &YcGantt::OpenPrintDialog},
    {"export", &YcGantt::OpenExportDialog},
    {"properties", &YcGantt::ShowPropertyPages},
    {"about", &YcGantt::OpenAboutBox},

    {"boxes", administer<&YcGantt::BoxCollection>},
    {"boxformats", administer<&YcGantt::BoxFormatCollection>},
    {"calendars", administer<&YcGantt::CalendarCollection>},
    {"profiles", administer<&YcGantt::CalendarProfileCollection>},
    {"datatables", administer<&YcGantt::DataTableCollection>},
    {"datelines", administer<&YcGantt::DateLineCollection>},
    {"filters", administer<&YcGantt::FilterCollection>},
    {"grouping", administer<&YcGantt::GroupLevelLayoutCollection>},
    {"histograms", administer<&YcGantt::HistogramCollection>},
    {"layers", administer<&YcGantt::LayerCollection>},
    {"links", administer<&YcGantt::LinkAppearanceCollection>},
    {"maps", administer<&YcGantt::MapCollection>},
    {"tables", administer<&YcGantt::TableCollection>},
    {"timescales", administer<&YcGantt::TimeScaleCollection>},
};
// clang-format on

// Mouse and keys for a dialog, or what is done to the chart. The page shows the dialog in the end,
// so it needs the chart's picture anew.
Visitor::Input readInput(YcRequest form) {
  if (const std::optional<YcInput> input = YcGantt::ReadInput(form)) return *input;
  const auto button = form.find("button");
  if (button == form.end()) {
    // The form is copied, because the function runs later, in ask(), when the one of this call is
    // gone.
    return [form](YcGantt& chart) { return chart.HandleRequest(form); };
  }
  const auto action = kButtons.find(button->second);
  if (action == kButtons.end()) throw Refusal{kBadRequest};
  // Changes only this copy; visitorOf() still judges the visit by what the page has sent.
  form["gantt.seen"] = "dialog";
  return [form, &action = action->second](YcGantt& chart) {
    return chart.HandleRequest(form, [&] { action(chart); });
  };
}

void writeReply(const Reply& reply, Response& response) {
  if (const std::string* const json = std::get_if<std::string>(&reply)) {
    return response.set_content(*json, "application/json");
  }
  const SavedFile& file = std::get<SavedFile>(reply);
  // The library calls this after writeReply() has returned, so it holds its own copy of bytes and
  // not a reference to the reply.
  const auto send = [bytes = file.bytes](std::size_t at, std::size_t left,
                                         httplib::DataSink& sink) {
    char piece[64 * 1024];
    // Each call tells where to go on: a file of 150 KiB leaves in pieces of 64, 64 and 22 KiB.
    // Reading nothing returns false, which ends the transfer instead of asking again.
    bytes->seekg(at);
    bytes->read(piece, std::min(left, sizeof piece));
    return bytes->gcount() > 0 && sink.write(piece, bytes->gcount());
  };
  response.set_header("Content-Disposition", "attachment; filename*=UTF-8''" +
                                                 httplib::detail::encode_query_param(file.name));
  response.set_content_provider(file.size, "application/octet-stream", send);
}

void explainFailure(const Request&, Response& response, std::exception_ptr failure) {
  response.status = kInternalError;
  try {
    std::rethrow_exception(failure);
  } catch (const Refusal& refusal) {
    response.status = refusal.status;
    if (!refusal.reason.empty()) response.set_content(refusal.reason, "text/plain");
    if (refusal.status == kForbidden) log(refusal.reason);
  } catch (const YcOutOfRangeException& error) {  // tells what the application doesn't allow
    response.status = kBadRequest;
    log(error.what());
  } catch (const NoRoom& full) {  // a proxy may ask another process
    response.status = kUnavailable;
    response.set_content(full.what(), "text/plain");
  } catch (const TooBusy& busy) {
    response.status = kTooMany;
    response.set_content(busy.what(), "text/plain");
  } catch (const std::exception& error) {
    log(error.what());
  } catch (...) {
    log("unknown exception");
  }
}

}  // namespace

void log(const std::string& line) {
  static std::atomic<std::time_t> last = 0;
  const std::time_t now = std::time(nullptr);
  // Drops lines of the same second as the last one; of several threads at once, exchange() lets
  // one see the older time. The line is put together first, so that it is written in one piece.
  if (last.exchange(now) != now) std::cerr << "serve: " + line + '\n';
}

// Writes a host as browsers do in Origin: ::1 with 8080 becomes [::1]:8080, and port 80 is left
// out, so localhost with 80 stays localhost.
std::string originOf(const std::string& host, int port) {
  const bool isIPv6 = host.find(':') != std::string::npos;
  return "http://" + (isIPv6 ? '[' + host + ']' : host) +
         (port == 80 ? "" : ':' + std::to_string(port));
}

void addRoutes(httplib::Server& server, Visitors& visitors, std::vector<std::string> origins) {
  server.set_default_headers(
      {{"Content-Security-Policy", "default-src 'self'; frame-ancestors 'none'"},
       {"X-Content-Type-Options", "nosniff"},
       {"Vary", "Accept-Encoding"}});
  server.set_exception_handler(explainFailure);
  server.set_pre_routing_handler([origins](const Request& request, Response& response) {
    const bool isScript = request.path.starts_with("/gantt/");
    response.set_header("Cache-Control", isScript ? "max-age=3600" : "no-store");
    checkSender(request, origins);
    const auto known = {"GET", "HEAD", "POST"};
    if (std::ranges::count(known, request.method) == 0) throw Refusal{kNotFound};
    return httplib::Server::HandlerResponse::Unhandled;
  });

  for (const File& file : kFiles) {
    server.Get(file.path, [&file](const Request&, Response& response) {
      response.set_content(file.content, file.type);
    });
  }

  server.Get("/gantt/(.+)", [](const Request& request, Response& response) {
    const std::optional<YcWebResource> file = YcGantt::WebResource(request.matches[1].str());
    if (!file) throw Refusal{kNotFound};
    response.set_content(file->Content.data(), file->Content.size(), std::string(file->Type));
  });

  server.Post("/chart", [&visitors](const Request& request, Response& response,
                                    const httplib::ContentReader& read) {
    // The form is read and understood before visitorOf(), so that a bad one is refused without a
    // new visitor being admitted.
    const YcRequest form = readForm(request, read);
    const Visitor::Input input = readInput(form);
    writeReply(visitorOf(visitors, request, form, response)->ask(input, form), response);
  });
  // Comes after /chart, since the first route that matches wins. Taking a reader keeps the library
  // from reading the body for an unknown path by itself; the refusal then closes the connection.
  server.Post(".*", [](const Request&, Response&, const httplib::ContentReader&) {
    throw Refusal{kNotFound};
  });
}

}  // namespace serve
