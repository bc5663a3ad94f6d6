"""A person works with the workshop plan in Chromium. Screenshots go to the folder SCREENSHOTS."""

import os
import shutil
import tempfile
import unittest

from selenium import webdriver
from selenium.webdriver.chrome.service import Service
from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.actions.action_builder import ActionBuilder
from selenium.webdriver.common.actions.wheel_input import ScrollOrigin
from selenium.webdriver.common.by import By
from selenium.webdriver.common.keys import Keys
from selenium.webdriver.support.ui import WebDriverWait

from server import Server

WIDTH, HEIGHT = 1440, 720
TOP = 44  # of the picture in the page
NAME = 150  # a place in the first column
DAY = 11


def row(number):
    return 63 + 30 * number


def march(day):
    """Days beyond the 31st lie in April."""
    return round(DIAGRAM + (6.5 + day) * DAY)


DIAGRAM = 404
SURVEY, PLANS, PERMIT, SHELL = (row(number) for number in (1, 2, 3, 4))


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
    if os.geteuid() == 0:
        options.add_argument("--no-sandbox")
    options.set_capability("goog:loggingPrefs", {"browser": "SEVERE"})
    return webdriver.Chrome(service=Service(find_program("chromedriver")), options=options)


class Page(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        profile = tempfile.TemporaryDirectory(ignore_cleanup_errors=True)
        cls.addClassCleanup(profile.cleanup)
        cls.browser = start_browser(profile.name)
        cls.addClassCleanup(cls.browser.quit)

    def setUp(self):
        self.server = Server()  # a new one: an address gets only some of a server's seats
        self.addCleanup(self.server.stop)
        self.addCleanup(self.browser.get, "about:blank")
        self.open(WIDTH, HEIGHT)

    def tearDown(self):
        self.assertEqual(self.browser.get_log("browser"), [])

    # What a person does and sees. Points are those of the picture.

    def open(self, width, height, url=None):
        self.browser.get("about:blank")  # first: the former page may still send a hover
        self.browser.execute_cdp_cmd("Network.clearBrowserCookies", {})
        self.browser.execute_cdp_cmd("Emulation.setDeviceMetricsOverride", {
            "width": width, "height": height, "deviceScaleFactor": 1, "mobile": False})
        self.browser.get(url or self.server.url)
        self.settle()

    def element(self, name):
        return self.browser.find_element(By.ID, name)

    def wait(self, condition):
        WebDriverWait(self.browser, 60, poll_frequency=0.02).until(lambda _: condition())

    def settle(self):
        self.wait(lambda: self.element("stage").get_attribute("aria-busy") == "false")

    def mouse(self, *steps):
        """A step is a point to move to, "down" or "up"."""
        actions = ActionBuilder(self.browser, duration=0)
        for step in steps:
            if step == "down":
                actions.pointer_action.pointer_down()
            elif step == "up":
                actions.pointer_action.pointer_up()
            else:
                actions.pointer_action.move_to_location(step[0], step[1] + TOP)
        actions.perform()
        self.settle()

    def click(self, point):
        self.mouse(point, "down", "up")

    def drag(self, start, end):
        self.mouse(start, "down", end, "up")

    def type(self, *keys):
        ActionChains(self.browser).send_keys(*keys).perform()
        self.settle()

    def choose(self, mode):
        self.browser.find_element(By.CSS_SELECTOR, f"button[value={mode}]").click()
        self.settle()

    def tooltip(self, point):
        self.mouse((point[0] + 1, point[1]), point)
        self.wait(self.element("tooltip").is_displayed)
        return self.element("tooltip").text

    def name_in(self, y):
        return self.tooltip((NAME, y)).split("\n")[0]

    def dates_in(self, y):
        return self.tooltip((NAME, y)).split("\n")[1]

    def picture(self):
        return self.browser.execute_script("""
            const picture = document.getElementById("picture");
            const canvas = Object.assign(document.createElement("canvas"),
                                         {width: picture.width, height: picture.height});
            canvas.getContext("2d").drawImage(picture, 0, 0);
            return canvas.toDataURL();""")

    def world_view(self):
        return self.browser.execute_async_script("""
            const [answer] = arguments;
            fetch("request", {method: "POST"}).then((reply) => reply.json())
                .then(({panes}) => answer(panes.find(({id}) => id == 17)));""")

    def cursor_at(self, point, cursor):
        self.mouse(point)
        self.wait(lambda: self.element("surface").value_of_css_property("cursor") == cursor)

    def wait_for_message(self, text):
        self.wait(lambda: self.element("message").text == text)

    def leave_with_failed_requests(self):
        self.browser.get("about:blank")
        self.assertEqual({line["source"] for line in self.browser.get_log("browser")}, {"network"})

    def shoot(self, name):
        self.assertTrue(self.browser.save_screenshot(f"{os.environ['SCREENSHOTS']}/{name}.png"))

    # The tests

    def test_a_bar_is_moved_and_resized_with_a_phantom(self):
        self.assertEqual(self.tooltip((march(24), PERMIT)),
                         "Get the permit\n22.03.2027 to 27.03.2027")
        self.shoot("page_tooltip")
        phantom = self.element("phantom")
        self.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        self.assertTrue(phantom.is_displayed())
        self.assertAlmostEqual(phantom.rect["x"], march(28.5), delta=3)
        self.assertEqual(self.element("tooltip").text, "29.03.27 – 03.04.27")
        self.shoot("page")
        self.mouse("up")
        self.assertFalse(phantom.is_displayed())
        self.assertEqual(self.dates_in(PERMIT), "29.03.2027 to 03.04.2027")

        end = march(17.5) - 3
        self.cursor_at((end, PLANS), "e-resize")
        self.mouse("down", (end + 22, PLANS + 40))
        self.assertAlmostEqual(phantom.rect["width"], 11 * DAY, delta=3)
        self.assertAlmostEqual(phantom.rect["y"] + phantom.rect["height"] / 2, TOP + PLANS, delta=3)
        self.mouse("up")
        self.assertEqual(self.dates_in(PLANS), "09.03.2027 to 20.03.2027")

    def test_escape_or_the_way_back_undoes_a_drag(self):
        before = self.picture()
        self.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        self.type(Keys.ESCAPE)
        self.assertFalse(self.element("phantom").is_displayed())
        self.mouse("up")
        self.assertTrue(self.picture() == before)
        self.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        self.mouse((march(24), PERMIT), "up")
        self.assertTrue(self.picture() == before)

    def test_keys_move_the_selection(self):
        unmarked = self.picture()
        self.click((march(24), PERMIT))
        marked = self.picture()
        self.assertTrue(marked != unmarked)
        self.click((march(12), PLANS))
        self.assertTrue(self.picture() != marked)
        self.type(Keys.DOWN)
        self.assertTrue(self.picture() == marked)

    def test_links_and_bars_are_made_and_deleted(self):
        self.choose("link")
        before = self.picture()
        self.mouse((march(3), SURVEY), "down", (march(24), PERMIT))
        self.assertTrue(self.element("line").is_displayed())
        self.mouse("up")
        self.assertTrue(self.picture() != before)
        self.shoot("page_link")
        linked = self.picture()
        self.choose("unlink")
        self.click((march(27.5), PERMIT))
        self.assertTrue(self.picture() != linked)

        self.choose("delete")
        self.click((march(12), PLANS))
        self.assertEqual(self.name_in(PLANS), "Get the permit")
        self.choose("create")
        self.drag((march(7.5), row(13)), (march(12.5), row(13)))
        self.assertEqual(self.tooltip((march(10), row(13))), "08.03.2027 to 13.03.2027")

    def test_a_group_collapses(self):
        self.click((10, row(0)))
        self.assertEqual(self.name_in(row(1)), "Shell")

    def test_the_sash_is_moved(self):
        self.cursor_at((DIAGRAM - 3, 200), "col-resize")
        self.drag((DIAGRAM - 3, 200), (260, 200))
        self.assertEqual(self.tooltip((march(24) - 140, PERMIT)).split("\n")[0], "Get the permit")

    def test_bars_and_wheel_scroll(self):
        self.open(900, 420)
        before, over_diagram = self.picture(), ScrollOrigin.from_viewport(600, 150)
        ActionChains(self.browser).scroll_from_origin(over_diagram, 0, 65).perform()
        self.wait(lambda: self.picture() != before)
        self.assertEqual(self.name_in(row(0)), "Draw the plans")
        self.drag((895, 120), (895, 370))
        self.assertEqual(self.name_in(245), "Move in")
        self.click((895, 50))
        self.assertNotEqual(self.name_in(245), "Move in")
        self.shoot("page_small")
        self.drag((500, 267), (890, 267))
        self.assertEqual(self.tooltip((420, row(4))).split("\n")[0], "Shell")

    def test_the_chart_follows_the_world_view(self):
        self.open(900, 420)
        self.choose("worldview")
        area = self.world_view()
        middle = (area["x"] + 130, area["y"] + 30)
        phantom = self.element("phantom")
        self.mouse(middle, "down", (middle[0], middle[1] + 50))
        self.assertTrue(phantom.is_displayed())
        self.shoot("page_world_view")
        self.mouse("up")
        self.assertEqual(self.name_in(245), "Move in")

        self.click((area["x"] + area["width"] - 10, area["y"] - 12))
        self.assertIsNone(self.world_view())

    def test_a_cell_is_edited(self):
        editor, hostile = self.element("editor"), '<img src=x onerror=alert(1)>"&'
        self.mouse((NAME, PLANS), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("value"), "Draw the plans")
        self.shoot("page_editor")
        self.type(hostile, Keys.ENTER)
        self.assertFalse(editor.is_displayed())
        self.assertEqual(self.name_in(PLANS), hostile)

        self.click((NAME, PLANS))
        self.assertEqual(editor.get_property("value"), hostile)
        self.type("Unwanted", Keys.ESCAPE)
        self.assertEqual(self.name_in(PLANS), hostile)
        self.click((NAME, PLANS))
        self.type(Keys.TAB)
        self.assertEqual(editor.get_property("value"), "2027-03-09 00:00:00")
        self.type(Keys.ESCAPE)

        self.mouse((230, PLANS), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("scrollWidth"), editor.get_property("clientWidth"))
        self.shoot("page_date")
        self.type("soon")
        self.click((march(60), PLANS))
        self.assertNotEqual(self.element("message").text, "")
        self.assertEqual(self.dates_in(PLANS), "09.03.2027 to 18.03.2027")

    def test_a_dialog_takes_all_input_until_it_is_closed(self):
        before = self.picture()
        self.choose("about")
        self.shoot("page_dialog")
        self.drag((march(24), PERMIT), (march(31), PERMIT))
        self.browser.refresh()
        self.settle()
        self.assertTrue(self.picture() != before)
        self.type(Keys.ENTER)
        self.assertTrue(self.picture() == before)

        self.choose("about")
        self.click((820, 396))
        self.assertEqual(self.dates_in(PERMIT), "22.03.2027 to 27.03.2027")

    def test_what_a_dialog_saves_is_downloaded(self):
        with tempfile.TemporaryDirectory() as folder:
            self.browser.execute_cdp_cmd("Browser.setDownloadBehavior",
                                         {"behavior": "allow", "downloadPath": folder})
            for dialog, name, start in ("print", "Plän.pdf", b"%PDF"), ("export", "a.png", b"\x89PNG"):
                self.choose(dialog)
                if dialog == "print":
                    self.type(Keys.ENTER)
                    self.shoot("page_save")
                self.type(name, Keys.ENTER)
                self.wait(lambda: name in os.listdir(folder))
                with open(os.path.join(folder, name), "rb") as file:
                    self.assertEqual(file.read(4), start)

    def test_each_tab_has_its_own_mode(self):
        first = self.browser.current_window_handle
        self.browser.switch_to.new_window("tab")
        self.browser.get(self.server.url)
        self.settle()
        self.choose("delete")
        self.browser.close()
        self.browser.switch_to.window(first)
        self.browser.execute_script("dispatchEvent(new Event('focus'))")  # none comes when headless
        self.click((march(12), PLANS))
        self.assertEqual(self.name_in(PLANS), "Draw the plans")

    def test_the_page_tells_when_the_visit_or_the_server_has_ended(self):
        with Server() as server:
            self.open(WIDTH, HEIGHT, server.url)
            self.browser.delete_all_cookies()
            self.mouse((NAME, SURVEY))
            self.wait_for_message("The visit had ended. This is a fresh plan.")
            self.assertEqual(self.name_in(PERMIT), "Get the permit")
        self.mouse((NAME, SURVEY))
        self.wait_for_message("The server is gone.")
        self.leave_with_failed_requests()

    def test_a_browser_without_cookies_does_not_take_all_places(self):
        self.browser.execute_script("""
            const plain = fetch;
            window.fetch = (route, options) => plain(route, {...options, credentials: "omit"});""")
        self.mouse((NAME, SURVEY))
        self.wait_for_message("This page needs its cookie.")
        self.leave_with_failed_requests()


if __name__ == "__main__":
    unittest.main()
