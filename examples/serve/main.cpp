// The plan of the workshop in a web page, a chart of their own for each visitor.
//
//   serve [--port 8080] [--listen 127.0.0.1] [--origin https://plans.example.org]
//
// Port 0 takes a free one. The origin is the address of a proxy in front of the server.
//
// For a host of your own, visitors.h has a chart and a thread for each visitor, as dialogs need
// them, and routes.cpp has what a page may ask. A server that you have already takes the place of
// http/, which lets a small one meet strangers.

#include <malloc.h>
#include <sys/resource.h>

#include <charconv>
#include <csignal>
#include <ctime>
#include <iostream>

#include "examples/control/workshop.h"
#include "http/http_server.h"
#include "routes.h"
#include "visitors.h"

namespace {

using namespace gantt;
using serve::originOf;

struct Options {
  std::string address = "127.0.0.1";
  int port = 8080;
  std::string origin;
};

int readPort(const std::string& text) {
  const char* const end = text.data() + text.size();
  uint16_t port = 0;
  const auto [stop, error] = std::from_chars(text.data(), end, port);
  if (error != std::errc() || stop != end) throw std::invalid_argument("no such port: " + text);
  return port;
}

std::string readOrigin(std::string text) {
  if (text.ends_with('/')) text.pop_back();
  const std::size_t host = text.starts_with("https://") ? 8 : text.starts_with("http://") ? 7 : 0;
  if (host == 0 || host == text.size() || text.find('/', host) != std::string::npos) {
    throw std::invalid_argument("an origin looks like https://plans.example.org, without a path: " +
                                text);
  }
  return text;
}

Options readOptions(const std::vector<std::string>& words) {
  Options options;
  for (std::size_t at = 0; at < words.size(); at += 2) {
    const std::string& name = words[at];
    if (at + 1 == words.size()) throw std::invalid_argument(name + " needs a value");
    const std::string& value = words[at + 1];
    if (name == "--listen") {
      options.address = value;
    } else if (name == "--origin") {
      options.origin = readOrigin(value);
    } else if (name == "--port") {
      options.port = readPort(value);
    } else {
      throw std::invalid_argument("the options are --port, --listen and --origin");
    }
  }
  return options;
}

// The chart

std::string dayOf(const FieldValue& value) {
  const DateTime* const date = std::get_if<DateTime>(&value);
  if (!date) return "?";
  const std::time_t seconds = date->time_since_epoch().count();
  std::tm parts;
  char text[16];
  return {text, std::strftime(text, sizeof text, "%d %b %Y", gmtime_r(&seconds, &parts))};
}

void supplyTooltip(YcToolTipTextSupplyingEventArgs& event) {
  enum Field { kName = 1, kStart, kEnd };
  if (!event.Node) return;
  const FieldValue name = event.Node.DataField(kName);
  const std::string* const text = std::get_if<std::string>(&name);
  event.Text = (text ? *text + '\n' : "") + dayOf(event.Node.DataField(kStart)) + " to " +
               dayOf(event.Node.DataField(kEnd));
}

// A visitor's plan lives in the server's memory.
void limitNewRecords(YcGantt& chart) {
  const auto refuseMore = [created = 0](auto& event) mutable {
    constexpr int kMost = 1000;
    if (++created > kMost) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  };
  chart.YcNodeCreating(refuseMore);
  chart.YcLinkCreating(refuseMore);
}

YcGantt makeChart() {
  YcGantt chart = workshop::makeChart();
  // People plan in it, so there has to be room for whatever they put off.
  chart.SetVisibleProjectStart(kNoDate);
  chart.SetVisibleProjectEnd(kNoDate);
  limitNewRecords(chart);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  chart.SetToolTipTextSupplyingEventEnabled(true);
  chart.YcToolTipTextSupplying(supplyTooltip);
  chart.YcErrorOccurred([](const auto& event) { serve::log(event.Text); });
  chart.InfoWindow().SetVisible(true);
  chart.SetResizingByPageAllowed(true);
  chart.SetPixelRatioByPageAllowed(true);
  chart.SetInteractionModeByPageAllowed(true);
  return chart;
}

// The server

// Visitors' exports lie on the disk until they are sent. A longer one fails, and so does a log that
// is such a file.
void limitFiles() {
  constexpr rlim_t kLongest = 64 * 1024 * 1024;
  const rlimit limit{kLongest, kLongest};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &limit);
}

// Each thread that has painted would keep the room of its largest pictures.
void giveBackLargeBlocks() { mallopt(M_MMAP_THRESHOLD, 1024 * 1024); }

int bind(httplib::Server& server, const Options& options) {
  const int port = options.port == 0 ? server.bind_to_any_port(options.address)
                   : server.bind_to_port(options.address, options.port) ? options.port
                                                                        : -1;
  if (port < 0)
    throw std::runtime_error("can't listen on " + originOf(options.address, options.port));
  return port;
}

// The server ends in good order at these, so that the visitors' folders go. Threads that are
// started from now on leave them to the one that waits for them.
sigset_t blockEndingSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signals;
}

bool listenUntil(httplib::Server& server, const sigset_t& signals) {
  auto listening = std::async(std::launch::async, [&] { return server.listen_after_bind(); });
  const timespec pause{0, 100'000'000};
  bool ends = false;
  while (listening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
    ends |= sigtimedwait(&signals, nullptr, &pause) > 0;
    if (ends && server.is_running()) {
      server.stop();
      break;
    }
  }
  return listening.get();
}

}  // namespace

int main(int count, char** arguments) try {
  const Options options = readOptions({arguments + 1, arguments + count});
  limitFiles();
  giveBackLargeBlocks();
  serve::TemporaryFolder::removeLeftovers();
  const sigset_t endingSignals = blockEndingSignals();
  const bool isBehindProxy = !options.origin.empty();
  serve::Visitors visitors(makeChart, isBehindProxy);
  serve::HttpServer server(isBehindProxy);
  const int port = bind(server, options);

  std::vector origins{originOf(options.address, port), originOf("localhost", port)};
  if (isBehindProxy) origins.insert(origins.begin(), options.origin);
  serve::addRoutes(server, visitors, origins);
  std::cout << "The plan is at " << origins.front() << '/' << std::endl;
  return listenUntil(server, endingSignals) ? 0 : 1;
} catch (const std::exception& error) {
  std::cerr << "serve: " << error.what() << '\n';
  return 1;
}
