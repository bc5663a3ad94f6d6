#!/usr/bin/python3
"""How long a visitor waits whose server is 150 ms away, with real mouse events in Chromium.

    bench/serve/round_trips.py    needs the example server, and what tests/packages.txt names
"""

import os
import statistics
import sys
import tempfile
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "tests/serve"))
os.environ.setdefault("SERVE", str(ROOT / "build/default/examples/serve/serve"))

from browser import Chart, start_browser  # noqa: E402
from server import Server, free_port  # noqa: E402
from slow_network import SlowNetwork  # noqa: E402

DELAY = 0.15
ROUNDS = 5
BAR, LATER, CELL = (739, 153), (816, 153), (150, 93)

# Notes when the visitor has done something, and when he sees the answer.
WATCH = """
    const box = arguments[0], root = box.shadowRoot, times = window.times = {};
    const note = (name) => times[name] ??= performance.now();
    const watch = (name, attribute, isThere) => {
      const element = root.querySelector("." + name);
      new MutationObserver(() => isThere(element) && note(name))
          .observe(element, {attributes: true, attributeFilter: [attribute]});
    };
    box.addEventListener("pointerdown", () => note("press"), true);
    box.addEventListener("pointerup", () => note("release"), true);
    watch("phantom", "visibility", (one) => one.getAttribute("visibility") == "visible");
    watch("editor", "class", (one) => !one.classList.contains("expected"));
    box.addEventListener("gantt-change", () => times.release && note("picture"));
"""


def measure(browser, chart, start, end, steps):
    times = []
    for _ in range(ROUNDS):
        browser.delete_all_cookies()  # for a fresh plan
        browser.refresh()
        chart.settle()
        browser.execute_script(WATCH, chart.box)
        for step in steps:
            chart.mouse(*step)
        chart.wait(lambda: browser.execute_script("return arguments[0] in window.times", end))
        seen = browser.execute_script("return window.times")
        times.append((seen[end] - seen[start]) / 1000)
    return statistics.median(times)


def main():
    network = SlowNetwork(DELAY)
    with tempfile.TemporaryDirectory(ignore_cleanup_errors=True) as profile:
        browser = start_browser(profile)
        browser.set_window_size(1440, 900)
        network.server_port = free_port()
        with Server("--port", str(network.server_port), "--origin", network.url) as server:
            browser.get(server.url)
            chart = Chart(browser, "plan")
            chart.settle()
            drag = [(BAR, "down", LATER), ("up",)]
            double_click = [(CELL, "down", "up", "down", "up")]
            for what, *case in [("press to phantom", "press", "phantom", drag),
                                ("release to new picture", "release", "picture", drag),
                                ("double click to editor", "press", "editor", double_click)]:
                print(f"{what:24}{measure(browser, chart, *case):.2f} s")
        browser.quit()


if __name__ == "__main__":
    main()
