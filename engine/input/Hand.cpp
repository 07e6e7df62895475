/*
 * Runs text scripts that play the scene by touches, keys and typed text. The constructor fills a
 * table of commands, and Follow() cuts a script into steps by the argument counts in that table,
 * so further commands must be added before it is called. RunSteps() awaits the commands one after
 * another; each hands back an empty text for success or a message that becomes the error. Presses
 * by name search the live controls and ask the EventDispatcher what a touch would hit, so a
 * covered control is not pressed. Touches then go through Input, like those of a player.
 */
#include "engine/input/Hand.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextField.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <charconv>
#include <iomanip>
#include <sstream>

namespace Engine {

namespace {

// All touches here share this one id, so a script has a single finger: "tap" or "swipe" between
// "down" and "up" would use the same touch.
constexpr int Finger = 0;

/// Returns nothing if one of the arguments is no number.
std::vector<float> ToNumbers(const Hand::Arguments& arguments) {
    std::vector<float> numbers;
    for (const std::string& argument : arguments) {
        float number = 0;
        const auto [end, failure] = std::from_chars(argument.data(), argument.data() + argument.size(), number);
        // The number must fill the whole argument. For "12px" parsing stops at the "p", which is
        // not the null that ends the string, so the whole list is rejected.
        if (failure != std::errc() || *end) return {};
        numbers.push_back(number);
    }
    return numbers;
}

/// Converts a point from pictures, which count from the upper left corner, to the engine's lower left one.
Base::Vector2 ToScreen(float x, float y) { return {x, App().screen.Size().y - y}; }

/// Returns a command that takes numbers.
template <class Work>
Hand::Act WithNumbers(Work work) {
    // A coroutine lambda reads its captures from the closure, not from its own frame. The stored
    // command must therefore not be replaced while it runs.
    return [work](Hand::Arguments arguments) -> RoutineOf<std::string> {
        const auto numbers = ToNumbers(arguments);
        if (numbers.empty()) co_return "These are not numbers: " + Base::Join(arguments, " ");
        co_await work(numbers);
        co_return "";
    };
}

/// Returns the object's name without "(Clone)", so that copies are found by the name of their template.
std::string NameOf(const SceneObject& object) {
    // Every occurrence goes, not only one at the end: "Row(Clone)(Clone)" becomes "Row".
    constexpr std::string_view suffix = "(Clone)";
    std::string name = object.Name();
    for (auto position = name.find(suffix); position != name.npos; position = name.find(suffix))
        name.erase(position, suffix.size());
    return name;
}

// Builds the path from the root down, such as "/Menu/Music/Switch". The slash before each name,
// also the first, lets callers match whole names.
std::string PathOf(const SceneObject& object) {
    return (object.Parent() ? PathOf(*object.Parent()) : "") + "/" + NameOf(object);
}

/// Returns the live controls whose path ends with a name.
std::vector<Control*> FindButtons(const std::string& name) {
    // The slash put before the name keeps "Button" from matching "/LevelButton", while
    // "Music/Switch" still matches "/Menu/Music/Switch".
    std::vector<Control*> found;
    for (auto* button : App().scenes.FindAll<Control>())
        if (PathOf(button->Object()).ends_with("/" + name)) found.push_back(button);
    return found;
}

/// Returns the controls that a finger can press now, with as much of their paths as is needed to tell them apart.
std::vector<std::string> PressableNames() {
    std::vector<std::string> names;
    for (const auto* button : App().scenes.FindAll<Control>())
        if (const auto point = Hand::PlaceOf(button->Object()); point && Hand::CanPress(button->Object(), *point))
            names.push_back(PathOf(button->Object()));
    // Compares with a copy of the full paths, because `names` is shortened in place meanwhile.
    // With "/Menu/Music/Switch" and "/Menu/Sound/Switch", "/Switch" fits both, so one more level
    // is taken and "Music/Switch" remains.
    const auto shorten = [paths = names](std::string& name) {
        std::size_t from = name.rfind('/');
        // Equal paths do not count as ambiguous, since no longer ending could tell them apart.
        const auto isAmbiguous = [&](const std::string& other) {
            return other != name && other.ends_with(std::string_view(name).substr(from));
        };
        while (from > 0 && std::ranges::any_of(paths, isAmbiguous)) from = name.rfind('/', from - 1);
        name.erase(0, from + 1);
    };
    std::ranges::for_each(names, shorten);
    return names;
}

/// Returns the point where a finger can press a control of this name now, if there is one.
std::optional<Base::Vector2> FindPressablePoint(const std::string& name) {
    // Several controls may share the name. Those off the screen or covered are passed over, and
    // the first that can be pressed wins.
    for (const auto* button : FindButtons(name)) {
        const auto point = Hand::PlaceOf(button->Object());
        if (point && Hand::CanPress(button->Object(), *point)) return point;
    }
    return {};
}

// Looks for the button until it can be pressed, then taps it. The message on failure tells an
// unknown name from a control that exists but cannot be reached.
RoutineOf<std::string> Press(Hand::Arguments arguments) {
    constexpr double timeout = 5;
    const std::string& name = arguments[0];
    // Adds up the delays asked for, not the time that really passed, so slow frames can stretch
    // the 5 seconds.
    for (double waited = 0; waited < timeout;) {
        const bool isSeen = FindPressablePoint(name).has_value();
        const double delay = isSeen ? 0.3 : 0.1; // a player sees a button some time before they press it
        co_await RealSeconds(delay);
        waited += delay;
        // Looks again after the delay, since the button may have moved, been covered or vanished.
        // In that case the waiting goes on.
        const auto point = isSeen ? FindPressablePoint(name) : std::nullopt;
        if (!point) continue;
        co_await Hand::Tap(*point);
        co_return "";
    }
    co_return (FindButtons(name).empty() ? "There is no button " + name : "The button " + name + " cannot be pressed") +
        "; buttons that can be pressed: " + Base::Join(PressableNames(), ", ");
}

/// Types into the field that was pressed last, in place of its text.
RoutineOf<std::string> Type(Hand::Arguments arguments) {
    const auto fields = App().scenes.FindAll<TextField>();
    const auto used = std::ranges::find_if(fields, &TextField::IsFocused);
    if (used == fields.end()) co_return "No text field has the focus: press one first";
    (*used)->SetText("");
    App().input.TypeText(arguments[0]);
    co_await NextFrame();
    co_await NextFrame();
    co_return "";
}

/// Returns the picture of this frame, or null if nothing is drawn.
RoutineOf<std::shared_ptr<Texture>> ReadScreen() {
    // Drawing may be switched off. It must stay on until the frame has ended, or there would be
    // nothing to read, and then gets its former state back.
    const bool wasOn = std::exchange(App().drawing.isOn, true);
    co_await EndOfFrame();
    App().drawing.isOn = wasOn;
    const auto* device = App().drawing.Device();
    co_return device ? device->Read() : nullptr;
}

std::string Save(const Texture& screenshot, const std::string& path) {
    return Files::Write(path, ToPng(screenshot)) == FileResult::Done ? "" : path + " cannot be written";
}

RoutineOf<std::string> TakePicture(Hand::Arguments arguments) {
    const auto screenshot = co_await ReadScreen();
    // Two things can be missing: the routine's result, and the texture in it if there is no
    // device. Both are checked before `**screenshot`.
    if (!screenshot || !*screenshot) co_return "There is no picture, because nothing is drawn";
    co_return Save(**screenshot, arguments[0]);
}

RoutineOf<std::string> TakeStrip(Hand::Arguments arguments) {
    const auto numbers = ToNumbers({arguments[1], arguments[2]});
    if (numbers.empty() || numbers[0] < 1 || numbers[1] < 1)
        co_return "strip needs a file, the frames between two pictures and their count: strip a.png 4 40";
    constexpr int maxPictures = 200;
    // Fractions are cut off, so 4.9 means 4. Since both numbers are at least 1 here, neither can
    // become 0.
    const int step = static_cast<int>(numbers[0]), count = std::min(static_cast<int>(numbers[1]), maxPictures);
    PictureStrip strip(count);
    for (int i = 0; i < count; ++i) {
        const auto screenshot = co_await ReadScreen();
        if (!screenshot || !*screenshot) co_return "There is no picture, because nothing is drawn";
        strip.Add(**screenshot);
        // Also waits after the last picture: "strip a.png 4 40" waits 40 times 4 frames before it
        // saves.
        for (int frame = 0; frame < step; ++frame) co_await NextFrame();
    }
    co_return Save(*strip.Sheet(), arguments[0]);
}

} // namespace

Hand::Hand() {
    auto& input = App().input;
    // Shared by "down", "move" and "up", because "up" takes no arguments and must lift the finger
    // where the last of the others left it. "tap" and "swipe" do not change it.
    const auto finger = std::make_shared<Base::Vector2>(); // its last position
    const auto withPoint = [finger](auto work) {
        return WithNumbers([finger, work](auto& numbers) -> Routine {
            *finger = ToScreen(numbers[0], numbers[1]);
            work(*finger);
            co_return;
        });
    };
    Add("press", 1, Press);
    Add("type", 1, Type);
    Add("picture", 1, TakePicture);
    Add("strip", 3, TakeStrip);
    Add("tap", 2, WithNumbers([](auto& numbers) { return Tap(ToScreen(numbers[0], numbers[1])); }));
    Add("swipe", 4, WithNumbers([](auto& numbers) {
            return Swipe(ToScreen(numbers[0], numbers[1]), ToScreen(numbers[2], numbers[3]));
        }));
    Add("wait", 1, WithNumbers([](auto& time) { return RealSeconds(time[0]); }));
    // Goes on at once if that frame has already passed.
    Add("frame", 1, WithNumbers([](auto& number) {
            return Until([first = number[0]] { return static_cast<float>(App().clock.FrameNumber()) >= first; });
        }));
    Add("down", 2, withPoint([&input](Base::Vector2 point) { input.BeginTouch(Finger, point); }));
    Add("move", 2, withPoint([&input](Base::Vector2 point) { input.MoveTouch(Finger, point); }));
    // Not made by WithNumbers(), which takes an empty list of arguments for an error.
    Add("up", 0, [&input, finger](Arguments) -> RoutineOf<std::string> {
        input.EndTouch(Finger, *finger);
        co_await NextFrame();
        co_return "";
    });
    Add("back", 0, [&input](Arguments) -> RoutineOf<std::string> {
        // The key stays down until the next frame; without the wait, press and release would fall
        // into the same one.
        input.PressKey(Key::Escape);
        co_await NextFrame();
        input.ReleaseKey(Key::Escape);
        co_return "";
    });
}

void Hand::Follow(const std::string& script, const std::string& scriptName) {
    std::vector<Step> steps;
    std::istringstream lines(script);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        // Cuts off the remark before quotes are read, so a "#" inside a quoted name ends the line
        // too.
        std::istringstream words(line.substr(0, line.find('#')));
        const std::string location = Base::Format("{0}, line {1}: ", scriptName, ++number);
        // Steps end by their argument count, not by the line. In "frame 30 down 560 1800", "frame"
        // is full after 30, so "down" begins the next step. Arguments may also follow on later
        // lines; the location stays that of the command.
        for (std::string word; words >> std::quoted(word);)
            if (steps.empty() || steps.back().arguments.size() == ArgumentCount(steps.back().command))
                steps.push_back({location, word, {}});
            else
                steps.back().arguments.push_back(word);
    }
    execution.Start([this, steps = std::move(steps)] { return RunSteps(steps); });
}

// An unknown command counts as taking no arguments, so the word after it begins a new step.
// RunSteps() reports the unknown one first.
std::size_t Hand::ArgumentCount(const std::string& command) const {
    const auto found = commands.find(command);
    return found == commands.end() ? 0 : found->second.argumentCount;
}

// Takes the steps by value, so that they live in the coroutine's frame while it waits.
Routine Hand::RunSteps(std::vector<Step> steps) {
    for (const Step& step : steps) {
        const auto found = commands.find(step.command);
        std::string message; // empty if the command succeeds
        if (found == commands.end())
            message = "There is no command '" + step.command + "'";
        else if (step.arguments.size() != found->second.argumentCount)
            message = "'" + step.command + "' needs more arguments";
        else
            message = (co_await found->second.act(step.arguments)).value_or("The command has failed; the log says why");
        if (message.empty()) continue;
        error = step.location + message;
        co_return;
    }
}

// For the EventDispatcher, taps at one place less than 0.3 seconds apart are a quick series, in
// which a tap on something new can be ignored. Scripts that tap new things there need a "wait"
// between.
Routine Hand::Tap(Base::Vector2 point) {
    App().input.BeginTouch(Finger, point);
    co_await RealSeconds(0.05);
    App().input.EndTouch(Finger, point);
    co_await NextFrame();
}

// Moves in four equal steps: from x 560 to 300 the finger passes 495, 430 and 365. The last move
// already reaches `to`, so lifting the finger adds no movement.
Routine Hand::Swipe(Base::Vector2 from, Base::Vector2 to) {
    constexpr int steps = 4;
    App().input.BeginTouch(Finger, from);
    for (int i = 1; i <= steps; ++i) {
        co_await RealSeconds(0.05);
        App().input.MoveTouch(Finger, Base::Mix(from, to, static_cast<float>(i) / steps));
    }
    co_await RealSeconds(0.05);
    App().input.EndTouch(Finger, to);
    co_await NextFrame();
}

std::optional<Base::Vector2> Hand::PlaceOf(const SceneObject& object, Base::Vector2 point) {
    const auto* canvas = object.GetAbove<Canvas>();
    if (!canvas) return {};
    const Base::Vector2 size = App().screen.Size();
    // Without a camera, world positions on the canvas are taken as pixels. With one, the viewport
    // position is scaled by the screen size: 0.5 of a width of 1080 is 540.
    Base::Vector3 position = object.LocalToWorld(Base::Vector3(point));
    if (const Camera* camera = canvas->GetCamera())
        position = ViewOf(camera).WorldToViewport(position) * Base::Vector3(size, 1);
    return Base::Rect(0, 0, size.x, size.y).Contains(position.XY()) ? std::optional(position.XY()) : std::nullopt;
}

std::optional<Base::Vector2> Hand::PlaceOf(const SceneObject& button) {
    // The middle of the rectangle is used rather than the object's origin, which may lie
    // elsewhere.
    if (!button.Rectangle()) return {};
    return PlaceOf(button, button.Rectangle()->OwnRect().Center());
}

// Climbs from the touched object to the button, so a touch on a label inside it counts. If the
// climb passes the root without meeting the button, something else was hit. Without a dispatcher
// nothing can be pressed.
bool Hand::CanPress(const SceneObject& button, Base::Vector2 point) {
    const auto* dispatcher = App().scenes.Find<EventDispatcher>();
    const SceneObject* touched = dispatcher ? dispatcher->HitAt(point).object.Get() : nullptr;
    for (; touched && touched != &button; touched = touched->Parent())
        if (touched->Get<Button>()) return false; // touches another button, in front of this one or inside it
    return touched != nullptr;
}

} // namespace Engine
