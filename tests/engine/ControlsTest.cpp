/*
 * Checks how buttons, toggles, sliders and text fields react to pointer and keyboard input. The
 * tests build controls below the fixture's root, send presses, moves or typed text, and compare
 * what the controls show and report. Callbacks append short texts to one shared string, so a
 * single comparison proves which of them ran, how often and in what order. Reading that string
 * through Take empties it, so a check covers only what happened since the last one.
 */
#include "engine/app/Device.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/TextHolder.h"
#include "tests/engine/UiFixture.h"

#include <stdexcept>

using namespace Engine;
using Base::Vector2;

namespace {

// Records what a text field writes to it, so that tests can read the shown text and the selection
// without drawing anything.
struct Label : Component, TextHolder {
    std::string text;
    bool isSelected = false;
    const std::string& GetText() const override { return text; }
    void SetText(std::string value) override { text = std::move(value); }
    void SetSelected(bool value) override { isSelected = value; }
};

struct ControlsTest : UiTest {
    std::string calls;
    /// Returns a callback that adds `text` to `calls`.
    std::function<void()> Note(std::string text) {
        // Holds its own copy of `text`, but only a pointer to the fixture, so the callback must
        // not be called after the fixture is gone.
        return [this, text] { calls += text; };
    }
    /// Returns `calls`, and empties it.
    std::string Take() { return std::exchange(calls, {}); }
};

} // namespace

// A press is observed in two ways: `calls` records the Clicked callback, `counter` the action
// wired by name.
TEST_F(ControlsTest, ButtonIsClickedOnlyWhileActiveAndShowsItsState) {
    struct Counter : Component {
        double count = 0;
        void Add(double number) { count += number; }
        // Makes Add reachable by its name, which is how the wired action below finds it.
        void Describe(Base::Fields& f) override { f.Action<&Counter::Add>("Add", this); }
    };
    auto& button = AddButton(root, "button", {50, 50}, Note("a"));
    auto& counter = root.Add<Counter>();
    // Connects the button to an action, as templates do.
    *static_cast<std::vector<WiredAction>*>(Base::FindField(button, "actions").field) = {{&root, "Add", "", 2}};
    const auto color = [&] { return button.Target()->stateColor; };
    Press(PointOf(button));
    EXPECT_EQ(color(), button.LookIn(Control::State::Pressed).color);
    Release();
    EXPECT_EQ(Take(), "a");
    EXPECT_EQ(color(), Base::Color::White);

    auto& group = root.Add<CanvasGroup>();
    // Disables the button through its group, while the button's own setting stays as it was.
    group.SetInteractable(false);
    EXPECT_EQ(color(), button.LookIn(Control::State::Disabled).color);
    Click(button);
    button.Press();
    EXPECT_EQ(Take(), "");
    group.SetInteractable(true);
    button.SetInteractable(false);
    Click(button);
    EXPECT_EQ(Take(), "");
    button.SetInteractable(true);
    // Removes the callback but not the wired action: the next press leaves `calls` empty and still
    // raises the count from 2 to 4.
    button.Clicked.DisconnectAll();
    button.Press();
    EXPECT_EQ(Take(), "");
    EXPECT_EQ(counter.count, 4) << "each of the two presses has to add 2, those of a disabled button nothing";

    button.SetLooksDisabled(true);
    EXPECT_EQ(color(), button.LookIn(Control::State::Disabled).color);
    button.Press();
    EXPECT_EQ(counter.count, 6) << "a button that only looks disabled must take presses";
}

TEST_F(ControlsTest, ButtonWorksAlthoughItsSoundFails) {
    // The subscription is kept in a variable so that the listener is still there when the click
    // comes.
    const auto sound = app.ui.Pressed.Subscribe([](auto&) { throw std::runtime_error("there is no such sound"); });
    Click(AddButton(root, "button", {50, 50}, Note("click")));
    EXPECT_EQ(Take(), "click");
}

TEST_F(ControlsTest, ButtonThatShrinksUnderTheFingerIsStillClicked) {
    AddButton(root, "behind", {180, 180}, Note("behind "));
    auto& button = AddButton(root, "button", {60, 60}, Note("click "));
    // Both offsets are in pixels from the button's middle. The scale is reset first, since the
    // previous run left the button shrunk.
    const auto press = [&](Vector2 from, Vector2 to, float size) {
        button.Object().SetLocalScale(Base::Vector3::One);
        Press(PointOf(button) + from);
        button.Object().SetLocalScale(Base::Vector3::One * size);
        Move(PointOf(button) + to);
        Release();
    };
    // At 0.7 the button ends 60 * 0.7 = 42 pixels from its middle, so the finger is over "behind"
    // when it lifts. The click still belongs to the button that was pressed, judged by its full
    // size.
    press({-56, 50}, {-56, 50}, 0.7f); // the full-size button ends 60 pixels from its middle
    EXPECT_EQ(Take(), "click ");
    press({-56, 50}, {-64, 50}, 0.7f); // beyond its edge
    EXPECT_EQ(Take(), "");
    press({56, 0}, {56, 0}, 0); // shrunk to nothing
    EXPECT_EQ(Take(), "");
    auto& window = AddChild<Image>(root, "window", {200, 400});
    window.Object().SetActive(false);
    Press(PointOf(button));
    window.Object().SetActive(true); // now covers the button
    Release();
    EXPECT_EQ(Take(), "");
}

TEST_F(ControlsTest, TogglesOfAGroupExcludeEachOther) {
    auto& group = root.Add<ToggleGroup>();
    auto& left = AddChild<Image>(root, "left", {40, 40}).Object().Add<Toggle>();
    auto& right = AddChild<Image>(root, "right", {40, 40}).Object().Add<Toggle>();
    // Both toggles start at the same place, so one has to move aside to be clicked on its own.
    left.Object().Rectangle()->SetAnchoredPosition({-50, 0});
    SceneObject& mark = left.Object().AddChild("mark");
    left.SetMark(&mark);
    EXPECT_FALSE(mark.IsActive());
    // A capital letter stands for switching on, a small one for switching off.
    left.Changed.Subscribe([&](bool on) { calls += on ? "L" : "l"; }).Release();
    right.Changed.Subscribe([&](bool on) { calls += on ? "R" : "r"; }).Release();
    Click(left);
    Click(left); // a second click doesn't switch it off
    EXPECT_TRUE(mark.IsActive());
    Click(right);
    // The click on the right toggle reports "l" before "R": the old choice is off before the new
    // one is announced.
    EXPECT_EQ(Take(), "LlR");
    EXPECT_EQ(group.Chosen(), &right);
    // Silence covers the whole group: the right toggle goes off as well, without a report.
    left.SetOnSilently(true);
    EXPECT_FALSE(right.IsOn());
    EXPECT_EQ(Take(), "");
}

TEST_F(ControlsTest, SliderFollowsThePointerAndShowsItsValue) {
    auto& slider = AddChild<Image>(root, "slider", {100, 20}).Object().Add<Slider>();
    auto& fill = AddChild<Image>(slider.Object(), "fill", {});
    // The fill lies over the slider and must let touches through to it.
    fill.takesTouches = false;
    fill.Rectangle().Stretch();
    slider.SetParts(&fill.Rectangle(), nullptr);
    slider.SetRange(0, 10, true);
    slider.Changed.Subscribe([&](float value) { calls += std::to_string(std::lround(value)) + " "; }).Release();
    Press(PointOf(slider));
    Move(PointOf(slider) + Vector2(60, 0)); // 60 pixels are 30 units
    Move(PointOf(slider) + Vector2(500, 0));
    Release();
    // The middle of 0 to 10 is 5. 30 of the slider's 100 units add 3, which makes 8, and a pointer
    // beyond the end stops at 10.
    EXPECT_EQ(Take(), "5 8 10 ");
    slider.SetValueSilently(2);
    EXPECT_EQ(Take(), "");
    // 2 of 10 is a fifth of the 100 units.
    EXPECT_FLOAT_EQ(fill.Rectangle().Width(), 20);
}

TEST_F(ControlsTest, TextFieldTakesInputUntilAPressElsewhere) {
    auto& field = AddChild<Image>(root, "field", {100, 20}).Object().Add<TextField>();
    auto& label = field.Object().Add<Label>();
    SceneObject& hint = field.Object().AddChild("hint");
    field.SetParts(&label, &hint);
    // Counts characters, not bytes: the five Cyrillic letters expected below take ten bytes in
    // UTF-8.
    field.longest = 5;
    field.EditingEnded.Subscribe([&](const std::string& text) { calls += "ended " + text; }).Release();
    EXPECT_TRUE(hint.IsActive());
    app.input.TypeText("lost");
    Click(field);
    app.input.TypeText("кот");
    // The cursor moves before "т", Backspace removes "о", and "раб" goes in between. That makes
    // five letters, so "ы" is dropped.
    app.input.PressKey(Key::Left);
    app.input.PressKey(Key::Backspace);
    app.input.TypeText("рабы");
    app.RunFrame(0.1);
    EXPECT_EQ(field.Text(), "крабт");
    // The cursor is part of the shown text only, never of Text().
    EXPECT_EQ(label.text, "краб|т");
    EXPECT_FALSE(hint.IsActive());
    Click(Vector2(5, 5));
    EXPECT_EQ(Take(), "ended крабт");
    EXPECT_EQ(label.text, "крабт");
    app.input.TypeText("lost");
    app.RunFrame(0.1);
    EXPECT_EQ(field.Text(), "крабт");

    Click(field);
    // Control has to be down while "a" is pressed for the key to select everything.
    app.input.PressKey(Key::LeftControl);
    app.input.PressKey(Key('a'));
    app.input.ReleaseKey(Key::LeftControl);
    app.RunFrame(0.1);
    EXPECT_TRUE(label.isSelected);
    EXPECT_EQ(label.text, "крабт") << "the cursor must be hidden while text is selected";
    // A key press and its text arrive separately, yet only one "4" may appear. It replaces the
    // selection, and "2" is added after it.
    app.input.PressKey(Key('4'));
    app.input.TypeText("4");
    app.input.TypeText("2");
    app.RunFrame(0.1);
    EXPECT_FALSE(label.isSelected);
    EXPECT_EQ(field.Text(), "42");
    // Tabs and line breaks are left out of pasted text, so only "78" is added.
    app.device.pasteText = [] { return "\t7\r\n8"; };
    app.input.PressKey(Key::LeftControl);
    app.input.PressKey(Key('v'));
    app.input.ReleaseKey(Key::LeftControl);
    app.RunFrame(0.1);
    EXPECT_EQ(field.Text(), "4278");
    field.SelectAll();
    app.input.PressKey(Key::Backspace);
    app.RunFrame(0.1);
    EXPECT_EQ(field.Text(), "");
    Click(Vector2(5, 5));
}
