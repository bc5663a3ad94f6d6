// What pages post: a request in each line, as "cmd=click&x=100&y=93".

#include "fuzz/controls.h"

using namespace gantt;

// The lines of a sample go to the same chart in turn, so a button pressed in one line can be
// released in a later one.
std::vector<std::string> fuzz::samples() {
  return {
      "cmd=paint&seen=&width=600&height=240&ratio=150\n"
      "cmd=click&x=100&y=93&picture=\n"
      "cmd=click&x=100&y=93\n"
      "cmd=key&key=9&value=Piles&cmd.2=key&key.2=9&shift.2=1&value.2=2027-03-09\n"
      "cmd=refresh&value=40\n"
      "cmd=mouseldown&x=541&y=93&cmd.2=mouselup&x.2=563&y.2=123\n"
      "cmd=tooltip&x=541&y=93\n",
      "mode=create&cmd=mouseldown&x=440&y=180\ncmd=tooltip&x=500&y=180\ncmd=mouselup&x=500&y=180\n"
      "mode=link&cmd=mouseldown&x=440&y=63\ncmd=mouselup&x=541&y=93\n"
      "mode=unlink&cmd=click&x=500&y=78\nmode=delete&cmd=doubleclick&x=541&y=93&control=1\n"
      "cmd=scroll&pane=6&vertical=1&lines=3\ncmd=scroll&pane=6&position=200\n"
      "cmd=rightclick&x=20&y=20&shift=1\ncmd=cancel\ninput=press&x=7&y=8\ninput=text&text=a\n"};
}

void fuzz::use(std::string_view text) {
  loadAndDraw({}, [&](YcGantt& chart) {
    chart.SetInPlaceEditingOnNodesInTableEnabled(true);
    chart.SetResizingByPageAllowed(true);
    chart.SetPixelRatioByPageAllowed(true);
    chart.SetInteractionModeByPageAllowed(true);
    // Cuts off the part before `end` and drops `end` too: "cmd=click&x=100" gives "cmd=click" and
    // leaves "x=100". Without an `end` it takes all, and the min keeps remove_prefix within the
    // text.
    const auto takeUntil = [](std::string_view& rest, char end) {
      const std::string_view part = rest.substr(0, rest.find(end));
      rest.remove_prefix(std::min(part.size() + 1, rest.size()));
      return part;
    };
    while (!text.empty()) {
      YcRequest request;
      // The loop has no step of its own: taking a field shortens the line. A field without '='
      // becomes a name with an empty value.
      for (std::string_view line = takeUntil(text, '\n'); !line.empty();) {
        std::string_view value = takeUntil(line, '&');
        const std::string_view name = takeUntil(value, '=');
        request["gantt." + std::string(name)] = value;
      }
      // Caught for each request, so one that is out of range costs only its own line.
      try {
        YcGantt::ReadInput(request);
        chart.HandleRequest(request);
      } catch (const YcOutOfRangeException&) {  // and the next may be sound
      }
    }
  });
}
