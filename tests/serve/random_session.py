#!/usr/bin/python3
"""A quick hand works in three windows on one plan. Its server is 300 ms away, and a reply in forty
never comes.

    random_session.py [SEED [STEPS]]    needs the variable TWO_PLANS, as two_plans_test.py does

What is stored must be what the visitor saw himself do: a text in the row over which he typed it,
and a bar as far from its place as he has dragged it. What he has typed is stored, or he is told.
"""

import itertools
import os
import random
import re
import subprocess
import sys
import tempfile
import threading
import time

from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.actions.wheel_input import ScrollOrigin
from selenium.webdriver.common.keys import Keys

from browser import Chart, start_browser
from server import free_port
from slow_network import SlowNetwork

TASKS = 16
HEAD, ROW = 48, 30  # the rows of the chart begin below its head
NAME = 100  # a place in the column of names
DIAGRAM, DAY = 424, 11

# Notes what the visitor sees, and what he does to it: the texts that stand in the editor with their
# rows, the bars that he drags with the days, and what he knows not to be stored.
WATCH = """
    const [box, HEAD, ROW, DAY] = arguments, root = box.shadowRoot;
    document.documentElement.style.overflow = "hidden";  // the wheel is for the chart
    const wait = setTimeout;  // nobody here has the patience of a visitor, nor types so fast
    window.setTimeout = (action, delay) => wait(action, {30000: 3000, 1000: 10000}[delay] ?? delay);
    const field = root.querySelector(".editor"), canvas = root.querySelector("canvas");
    Object.assign(window, {shown: {x: 0, y: 0}, typed: [], drags: [], known: [],
                           isWaiting: false});
    const rowAt = (y) => Math.floor((y + shown.y - HEAD) / ROW);
    const note = () => {
      if (!field.hidden && !field.classList.contains("expected"))
        typed.push([field.value, rowAt(field.offsetTop + 1)]);
    };
    field.addEventListener("input", note);
    box.addEventListener("gantt-change", ({detail}) => {
      const positionOf = (wanted) => detail.scrollBars.find(
          ({pane, vertical}) => pane == 6 && vertical == wanted)?.position ?? 0;
      window.shown = {x: positionOf(false), y: positionOf(true)};
      note();
    });
    box.addEventListener("gantt-message", ({detail}) => known.push(detail.text));
    box.addEventListener("pointerdown", ({clientX, clientY}) => {
      window.pressed = {x: clientX, row: rowAt(clientY - box.getBoundingClientRect().y)};
    }, true);
    field.addEventListener("pointerdown", () => known.push(field.value));  // he may type over it
    field.addEventListener("keydown", ({key}) => key == "Escape" && known.push(field.value));
    box.addEventListener("pointerup", ({clientX}) => {
      const days = Math.round((clientX - pressed.x) / DAY);
      if (days) drags.push([pressed.row, days]);
    }, true);
    const chart = box.ganttChart, refresh = chart.refresh;
    chart.refresh = () => isWaiting || refresh.call(chart);
    window.findMarkedRow = () => {  // it has a tint of blue above its bar
      const context = new OffscreenCanvas(canvas.width, canvas.height).getContext("2d");
      context.drawImage(canvas, 0, 0);
      for (let row = rowAt(HEAD + ROW - 1); row <= rowAt(canvas.height - ROW); ++row) {
        const y = HEAD + row * ROW - shown.y + 2;
        const [red, , blue] = context.getImageData(canvas.width - 40, y, 1, 1).data;
        if (blue - red > 12) return row;
      }
    };
"""


class Plan:
    """The file that the server writes at each change, and all that it has ever said."""

    def __init__(self, path):
        self.path = path
        with open(path, "w", encoding="utf-8") as file:
            file.write("**** Maindata ****\n")
            for i in range(TASKS):
                monday = 1 + 7 * (i % 3)
                file.write(f"{i:02};Task {i};2027-03-{monday:02};2027-03-{monday + 5:02};;;;;\n")
            file.write("**** Relation ****\n")
        self.names = [set() for _ in range(TASKS)]
        self.starts = {}
        self.read()
        self.first_starts = dict(self.starts)
        threading.Thread(target=self.follow, daemon=True).start()

    def read(self):
        with open(self.path, encoding="utf-8") as file:
            for row, name, day in re.findall(r"^(\d+);(.*?);2027-0(\d-\d\d)", file.read(), re.M):
                self.names[int(row)].add(name)
                month, day = map(int, day.split("-"))
                self.starts[int(row)] = day + {2: -28, 3: 0, 4: 31, 5: 61}[month]

    def follow(self):
        former = None
        while True:
            time.sleep(0.002)
            try:
                now = os.stat(self.path).st_mtime_ns
                if now != former:
                    self.read()
                former = now
            except FileNotFoundError:
                return


class Hand(Chart):
    """Works in one window. It waits for nothing."""

    def __init__(self, browser, name, dice, plan, story):
        super().__init__(browser, "house")
        self.name, self.dice, self.plan, self.story = name, dice, plan, story
        self.window = browser.current_window_handle
        self.texts = {}  # what it has typed, and the rows that it may have meant
        browser.execute_script(WATCH, self.box, HEAD, ROW, DAY)

    def settle(self):
        pass

    def wait_for_answers(self):
        """Meanwhile the page doesn't look what others do: on a busy machine that may take all of
        its time."""
        self.see("isWaiting = true")
        super().settle()
        self.see("isWaiting = false")

    def see(self, what):
        return self.browser.execute_script("return " + what)

    def tell(self, *words):
        self.story.append(f"{time.monotonic() % 1000:7.2f} {self.name} " +
                          " ".join(str(word) for word in words))

    def rest(self):
        time.sleep(self.dice.choice([0, 0, 0.05, 0.2, 0.5, 0.8]))

    def pick_row(self):
        """One that is in sight, and where it lies."""
        top = self.see("shown.y")
        row = self.dice.randrange(-(-top // ROW), (top + 330) // ROW)
        return row, HEAD + ROW * row + ROW // 2 - top

    def act(self):
        others = [self.drag_bar] * 2 + [self.turn_wheel, self.click]
        self.dice.choice([self.edit] * 4 + others)()
        self.rest()

    def edit(self):
        way = self.dice.choice(["a double click", "two clicks", "a click and F2", "Down and F2"])
        text = f"<{self.name}{len(self.story)}>"
        if way == "Down and F2":
            self.wait_for_answers()
            marked = self.see("findMarkedRow()")
            way = way if marked is not None else "a click and F2"
        if way == "Down and F2":
            self.type(Keys.DOWN, Keys.F2)
            self.texts[text] = {min(marked + 1, TASKS - 1)}
        else:
            place = NAME, self.pick_row()[1]
            if way == "two clicks":
                self.click(place)
                time.sleep(0.6)
            self.mouse(place, *["down", "up"] * (2 if way == "a double click" else 1))
            self.texts[text] = {self.see("pressed.row")}
            if way == "a click and F2":
                self.type(Keys.F2)
        self.tell("opens row", *self.texts[text], "by", way)
        self.rest()
        self.tell("types", text)
        for letter in text:
            self.type(letter)
        self.rest()
        end = self.dice.choice(["Enter", "Enter", "Escape", "Tab", "a click", "nothing"])
        self.tell("ends with", end)
        if end == "a click":
            self.click((NAME, self.pick_row()[1]))
        elif end != "nothing":
            self.type({"Enter": Keys.ENTER, "Escape": Keys.ESCAPE, "Tab": Keys.TAB}[end])

    def drag_bar(self):
        row, y = self.pick_row()
        days = 7 * self.dice.choice([-1, 1, 2])  # what comes to a weekend moves on
        x = DIAGRAM + DAY * (self.plan.starts[row] + 9) - self.see("shown.x")
        if not DIAGRAM < min(x, x + DAY * days) < max(x, x + DAY * days) < 950:
            return
        self.tell("drags row", row, "by", days)
        self.mouse((x, y), "down", (x + DAY * days, y))
        self.rest()
        self.mouse("up")

    def turn_wheel(self):
        lines = self.dice.choice([-90, -30, 30, 60])
        self.tell("turns the wheel by", lines)
        over = ScrollOrigin.from_element(self.box, 100, 0)
        ActionChains(self.browser).scroll_from_origin(over, 0, lines).perform()

    def click(self, point=None):
        super().click(point or (NAME, self.pick_row()[1]))


def faults_of(plan, hands):
    """What the visitor would complain about."""
    typed, known, drags = [], [], []
    for hand in hands:
        hand.browser.switch_to.window(hand.window)
        hand.wait_for_answers()
        typed += hand.see("typed")
        known += hand.see("known")
        drags += hand.see("drags")
        editor = hand.element("editor")
        known += [editor.get_property("value")] if editor.is_displayed() else []
        # This network loses replies, which the browser notes and the page makes up for.
        yield from (line["message"] for line in hand.browser.get_log("browser")
                    if "net::ERR_" not in line["message"])
    plan.read()  # each change was written before its answer
    seen = {text for text, _ in typed}
    for hand, (text, meant) in ((hand, one) for hand in hands for one in hand.texts.items()):
        rows = {row for row in range(TASKS) if any(text in name for name in plan.names[row])}
        seen_in = {row for value, row in typed if text in value}
        if not rows <= seen_in | meant:
            yield f"{text} is in row {rows}, and was typed in {seen_in or meant}"
        if seen_in and not rows and not any(text in one for one in known):
            yield f"{text} is lost"
    for row in range(TASKS):
        for name in plan.names[row] - seen - {f"Task {row}"}:
            if not any(name in hand.texts for hand in hands):
                yield f"nobody has typed {name} in row {row}"
        ways = [days for dragged, days in drags if dragged == row]
        moved = plan.starts[row] - plan.first_starts[row]
        if not any(sum(some) == moved for count in range(len(ways) + 1)
                   for some in itertools.combinations(ways, count)):
            yield f"row {row} has moved by {moved} days, and was dragged by {ways}"


def work(folder, browser, seed, steps, story):
    """Answers the faults."""
    dice = random.Random(seed)
    plan = Plan(os.path.join(folder, "house.csv"))
    road = SlowNetwork(0.3)
    road.server_port = free_port()
    command = [os.environ["TWO_PLANS"], str(road.server_port), road.url]
    with subprocess.Popen(command, cwd=folder, stdout=subprocess.PIPE) as server:
        try:
            server.stdout.readline()  # it listens
            hands = []
            for name in "ABC":
                if hands:
                    browser.switch_to.new_window("window")
                browser.get(road.url)
                Chart(browser, "house").settle()
                hands.append(Hand(browser, name, dice, plan, story))
            losses = random.Random(seed)
            road.swallows = lambda: losses.random() < 1 / 40
            for _ in range(steps):
                hand = dice.choice(hands)
                browser.switch_to.window(hand.window)
                hand.act()
            return list(faults_of(plan, hands))
        finally:
            server.kill()


def main(seed=1, steps=25):
    story = []
    with tempfile.TemporaryDirectory(ignore_cleanup_errors=True) as folder:
        browser = start_browser(os.path.join(folder, "profile"))
        try:
            browser.set_window_size(1000, 700)
            faults = work(folder, browser, seed, steps, story)
        except Exception:
            print(*story, sep="\n")
            raise
        finally:
            browser.quit()
    if faults:
        sys.exit("\n".join([*story, f"Seed {seed}, {steps} steps:", *faults]))


if __name__ == "__main__":
    main(*map(int, sys.argv[1:]))
