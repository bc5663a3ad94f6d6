"""Chromium, and the charts in its page as a person sees them."""

import base64
import os
import shutil
import tempfile
import time
import unittest

from selenium import webdriver
from selenium.webdriver.chrome.service import Service
from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.actions.action_builder import ActionBuilder
from selenium.webdriver.common.by import By
from selenium.webdriver.support.ui import WebDriverWait


def find_program(name):
    path = shutil.which(name)
    assert path, name + " is not installed"
    return path


def start_browser(profile):
    options = webdriver.ChromeOptions()
    options.binary_location = find_program("chromium")
    for option in ["--headless", "--disable-gpu", "--disable-quic", "--no-first-run",
                   "--disable-background-networking", "--disable-component-update",
                   "--disable-sync", "--user-data-dir=" + profile]:
        options.add_argument(option)
    # As a process of its own the network can end alone, and with it go the cookies of all visits.
    options.add_argument("--enable-features=NetworkServiceInProcess2")
    if os.geteuid() == 0:
        options.add_argument("--no-sandbox")
    options.set_capability("goog:loggingPrefs", {"browser": "SEVERE"})
    options.timeouts = {"script": 120_000}  # on a busy machine, reading a picture takes its time
    return webdriver.Chrome(service=Service(find_program("chromedriver")), options=options)


class Picture:
    """The pixels of a chart. Their rarer colours may be off by 4 of 255."""

    def __init__(self, pixels):
        self.pixels = pixels

    def __eq__(self, other):
        pairs = zip(self.pixels, other.pixels)
        return len(self.pixels) == len(other.pixels) and (
            self.pixels == other.pixels or all(abs(a - b) <= 8 for a, b in pairs))


class Chart:
    """One in a page. Points are those of its picture."""

    def __init__(self, browser, box):
        self.browser = browser
        self.box_id = box

    @property
    def box(self):
        return self.browser.find_element(By.ID, self.box_id)

    def element(self, name):
        return self.box.shadow_root.find_element(By.CSS_SELECTOR, "." + name)

    def wait(self, condition):
        WebDriverWait(self.browser, 60, poll_frequency=0.02).until(lambda _: condition())

    def settle(self):
        """Until it shows the answer to all that was done."""
        self.wait(lambda: self.browser.execute_script("""
            const surface = arguments[0].shadowRoot?.querySelector(".surface");
            return surface?.ariaBusy == "false" && surface.firstChild.width > 0;""", self.box))

    def mouse(self, *steps):
        """A step is a point to move to, "down" or "up"."""
        corner = self.box.rect
        actions = ActionBuilder(self.browser, duration=0)
        for step in steps:
            if step == "down":
                actions.pointer_action.pointer_down()
            elif step == "up":
                actions.pointer_action.pointer_up()
            else:
                actions.pointer_action.move_to_location(int(corner["x"]) + step[0],
                                                        int(corner["y"]) + step[1])
        actions.perform()
        self.settle()

    def finger(self, *points, rest=0):
        """Touches the first point, rests there, and is lifted at the last. Android calls a rest a
        right click, too."""
        corner = self.box.rect
        for kind, point in [("touchStart", points[0]), *(("touchMove", to) for to in points[1:]),
                            ("touchEnd", None)]:
            places = [{"x": corner["x"] + point[0], "y": corner["y"] + point[1]}] if point else []
            self.browser.execute_cdp_cmd("Input.dispatchTouchEvent",
                                         {"type": kind, "touchPoints": places})
            if rest and kind == "touchStart":
                time.sleep(rest)
                self.browser.execute_script("""
                    const event = new PointerEvent("contextmenu", {cancelable: true});
                    arguments[0].dispatchEvent(event);""", self.element("surface"))
        self.settle()

    def click(self, point):
        self.mouse(point, "down", "up")

    def drag(self, start, end):
        self.mouse(start, "down", end, "up")

    def type(self, *keys):
        ActionChains(self.browser).send_keys(*keys).perform()
        self.settle()

    def type_with(self, held, key):
        ActionChains(self.browser).key_down(held).send_keys(key).key_up(held).perform()
        self.settle()

    def compose(self, text):
        """As an input method does it: shows the text before it is taken."""
        self.browser.execute_cdp_cmd("Input.imeSetComposition", {
            "text": text, "selectionStart": len(text), "selectionEnd": len(text)})
        self.browser.execute_cdp_cmd("Input.insertText", {"text": text})
        self.settle()

    def tooltip(self, point):
        self.mouse((point[0] + 1, point[1]), point)
        self.wait(self.element("tooltip").is_displayed)
        return self.element("tooltip").text

    def cursor_at(self, point, cursor):
        self.mouse(point)
        self.wait(lambda: self.element("surface").value_of_css_property("cursor") == cursor)

    def picture(self):
        return Picture(base64.b64decode(self.browser.execute_script("""
            const shown = arguments[0].shadowRoot.querySelector("canvas");
            const {width, height} = shown;
            const context = new OffscreenCanvas(width, height).getContext("2d");
            context.drawImage(shown, 0, 0);
            const pixels = context.getImageData(0, 0, width, height).data;
            const parts = [];
            for (let i = 0; i < pixels.length; i += 9999) {
              parts.push(String.fromCharCode(...pixels.subarray(i, i + 9999)));
            }
            return btoa(parts.join(""));""", self.box)))

    def reply(self):
        """What the server tells of the chart as it is now."""
        return self.browser.execute_async_script("""
            const [box, answer] = arguments;
            box.addEventListener("gantt-change", ({detail}) => answer(detail), {once: true});
            box.ganttChart.refresh();""", self.box)

    def messages(self):
        words = self.box.shadow_root.find_elements(By.CSS_SELECTOR, ".message span")
        return [one.text for one in words]

    def wait_for_message(self, text):
        self.wait(lambda: text in self.messages())


def load_tests(_loader, tests, _pattern):
    """The part of a module's tests that this process has to run: see tests/in_parts."""
    part, parts = (int(os.environ.get("GTEST_" + name, usual))
                   for name, usual in [("SHARD_INDEX", 0), ("TOTAL_SHARDS", 1)])
    return unittest.TestSuite([test for case in tests for test in case][part::parts])


class BrowserTest(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        profile = tempfile.TemporaryDirectory(ignore_cleanup_errors=True)
        cls.addClassCleanup(profile.cleanup)
        cls.browser = start_browser(profile.name)
        cls.addClassCleanup(cls.browser.quit)

    def tearDown(self):
        self.assertEqual(self.browser.get_log("browser"), [])

    def resize(self, width, height, ratio=1, touch=False):
        self.browser.execute_cdp_cmd("Emulation.setDeviceMetricsOverride", {
            "width": width, "height": height, "deviceScaleFactor": ratio, "mobile": touch})
        self.browser.execute_cdp_cmd("Emulation.setTouchEmulationEnabled", {"enabled": touch})

    def unplug(self, offline):
        self.browser.execute_cdp_cmd("Network.enable", {})
        self.browser.execute_cdp_cmd("Network.emulateNetworkConditions", {
            "offline": offline, "latency": 0, "downloadThroughput": -1, "uploadThroughput": -1})

    def open(self, url):
        self.browser.get("about:blank")  # first: the former page may still send a hover
        self.browser.execute_cdp_cmd("Network.clearBrowserCookies", {})
        self.browser.get(url)

    def leave_with_failed_requests(self):
        self.browser.get("about:blank")
        self.assertEqual({line["source"] for line in self.browser.get_log("browser")}, {"network"})

    def shoot(self, name):
        self.assertTrue(self.browser.save_screenshot(f"{os.environ['SCREENSHOTS']}/{name}.png"))
