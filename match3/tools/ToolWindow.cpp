/*
 * Builds windows for developers, each on a canvas of its own, from descriptions of buttons and
 * text fields. Rows, grids, head and foot all pass through FillRow(), which places the boxes, and
 * Fill(), which paints a box and connects its callbacks. New parts go to the end of the scrolling
 * list, or into the current frame while AddFrame() runs its callback. Head and foot lie outside
 * the list, so Clear() leaves them alone. A window is hidden until Show(true).
 */
#include "match3/tools/ToolWindow.h"

#include "base/Text.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasRaycastIgnore.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Ui.h"
#include "match3/tools/ToolPointer.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using namespace Engine;
using Base::Vector2;

namespace {

constexpr Vector2 ScreenSize(1125, 2436);
constexpr int Order = 20'000; // in front of everything that players see
constexpr float Gap = 8, ScreenMargin = 25;
constexpr float NameFraction = 0.38f; // height of the text below an icon, as a fraction of the button
constexpr float FramePadding = 15, CrossSize = 40;
constexpr Base::Color BackgroundColor(0.1f, 0.12f, 0.16f, 0.97f), ButtonColor(0.27f, 0.32f, 0.42f, 1),
    MarkedColor(0.2f, 0.6f, 0.3f, 1), ConfigurableColor(1, 0.8f, 0.3f, 1), OffColor(0.75f, 0.25f, 0.25f, 1),
    FrameColor(1, 1, 1, 0.07f), ShadeColor(0, 0, 0, 0.35f);

void Paint(SceneObject& object, Base::Color color) { object.Get<Image>()->SetColor(color); }

/// Returns the largest font size at which each word fits into the width.
float FontSizeFor(const std::string& text, float width) {
    constexpr float MaxSize = 36, LetterWidth = 0.68f; // fraction of the font size
    // Starts at 1, so that an empty text doesn't divide by zero.
    std::size_t longestWord = 1;
    // Counts UTF-16 units, because in UTF-8 a Cyrillic letter takes two bytes and would count
    // twice.
    for (auto& word : Base::Split(text, " ")) longestWord = std::max(longestWord, Base::ToUtf16(word).size());
    // With a width of 136, a word of 10 letters gives 136 / 6.8 = 20, while one of 2 letters would
    // give 100 and is limited to 36.
    return std::min(MaxSize, width / (LetterWidth * static_cast<float>(longestWord)));
}

TextField& MakeField(SceneObject& box, const std::string& hint, const std::string& text,
                     const std::function<void(const std::string&)>& changed) {
    Paint(box, ButtonColor);
    Text& hintText = AddText(box, hint, 34);
    hintText.SetColor({1, 1, 1, 0.4f});
    auto& field = box.Add<TextField>();
    field.SetParts(&AddText(box, "", 34), &hintText.Object());
    // Set before anything is subscribed, so the initial text is not reported as a change.
    field.SetTextSilently(text);
    field.Changed.Subscribe(changed).Release();
    field.FocusChanged
        .Subscribe([&field](bool isFocused) {
            if (isFocused) field.SelectAll(); // typing replaces the old value
        })
        .Release();
    return field;
}

} // namespace

Canvas& AddToolCanvas(const std::string& name, int above) {
    Canvas& canvas = AddCanvas(name, nullptr);
    FitWhole(canvas, ScreenSize);
    // Ordinary windows share one order. Hints and dragged icons pass 1 to lie in front of them,
    // and a ClosedBelow window passes -1 to lie behind.
    canvas.SetOrder(Order + above);
    canvas.Object().Add<Engine::CanvasRaycastIgnore>();
    return canvas;
}

ToolWindow::ToolWindow(const std::string& name, Vector2 position, Vector2 size, Around around)
    : canvas(&AddToolCanvas(name, around == Around::ClosedBelow ? -1 : 0)), size(size) {
    if (around != Around::Free) {
        // Added before the background, so that it is drawn behind the window.
        Image& shade = AddChild<Image>(canvas->Object(), "Shade", {});
        shade.Rectangle().Stretch();
        shade.SetColor(ShadeColor);
    }
    SceneObject& background = AddChild<Image>(canvas->Object(), "Back", size).Object();
    background.Rectangle()->SetAnchoredPosition(position);
    Paint(background, BackgroundColor);
    list = &AddList(background, "List", size - Vector2(2 * Gap, 2 * Gap), Gap);
    list->Content()->Object().Get<ColumnLayout>()->SetControl(false, true); // frames are as high as their content
    Show(false);
}

ToolWindow::~ToolWindow() {
    // The canvas may have been destroyed before the window object.
    if (canvas) canvas->Object().Destroy();
}

void ToolWindow::Show(bool isShown) { canvas->Object().SetActive(isShown); }
void ToolWindow::PlaceBeside(Vector2 screenPoint, Vector2 gap) {
    const auto point = canvas->Object().Rectangle()->ScreenToLocal(screenPoint, nullptr);
    if (!point) return;
    const auto halfSize = [](float direction, float length) {
        return direction > 0 ? length / 2 : direction < 0 ? -length / 2 : 0;
    };
    // The sign of the gap chooses the side, and a gap of 0 centres the window on the point. For a
    // width of 400, a gap of 20 and a point at x = 100, the centre is at 100 + 20 + 200 = 320.
    Vector2 position = *point + gap + Vector2(halfSize(gap.x, size.x), halfSize(gap.y, size.y));
    // Limits the centre so that a margin stays at both sides. On a canvas of 1125, a window of 400
    // gets 362.5 - 25 = 337.5. If the window is too wide for that, it is centred. Only x is
    // limited.
    const float maxX = std::max((canvas->Object().Rectangle()->Width() - size.x) / 2 - ScreenMargin, 0.0f);
    position.x = std::clamp(position.x, -maxX, maxX);
    Area().SetAnchoredPosition(position);
}
bool ToolWindow::IsShown() const { return canvas->Object().IsActive(); }
// Finds the background by the name that the constructor gave it, so both places must use the same
// one.
RectTransform& ToolWindow::Area() const { return *canvas->Object().FindChild("Back")->Rectangle(); }

void ToolWindow::Clear(std::size_t kept) {
    // Destroyed parts can still be among the children, so they are not counted as kept. With kept
    // = 2 and parts A, B, C, D, the first two count it down to 0, then C and D are destroyed.
    // Testing for 0 first keeps the unsigned number from wrapping around.
    for (auto& part : list->Content()->Object().Children())
        if (!part->IsDestroyed() && (kept == 0 || kept-- == 0)) part->Destroy();
}

// Empties the list for new content and scrolls to the top. Call the returned function after adding
// the new parts to get the old scroll position back; it must not outlive the window.
std::function<void()> ToolWindow::BeginPage() {
    const float position = list->Position(Axis::Vertical);
    Clear();
    list->SetPosition(Axis::Vertical, 1);
    return [this, position] {
        // The scroll position is a fraction of the content's height, so the new height has to be
        // known first.
        Ui::LayOut(list->Content()->Object());
        list->SetPosition(Axis::Vertical, position);
    };
}

// Width for a part at the current place. In a window 1060 wide, a row in the list gets 1044. A
// frame there is 1014 wide, and rows inside it get 984.
float ToolWindow::RowWidth() const { return frame ? frame->Rectangle()->Width() - 2 * FramePadding : size.x - 2 * Gap; }

SceneObject& ToolWindow::AddPart(float height) {
    const Vector2 partSize(RowWidth(), height);
    SceneObject& part = AddChild<RectTransform>(frame ? *frame : list->Content()->Object(), "Part", partSize).Object();
    // The column layout sets the heights of its children, so the wanted height must be given as a
    // preferred size.
    part.Add<LayoutElement>().SetPreferredSize(partSize);
    return part;
}

SceneObject& ToolWindow::AddFrame(const std::function<void()>& fill, std::function<void()> drop) {
    const float width = frame ? RowWidth() : RowWidth() - 2 * FramePadding;
    SceneObject& parent = frame ? *frame : list->Content()->Object();
    // The height of 0 is only a start; the layout of the list makes the frame as high as its
    // content.
    SceneObject& newFrame = AddChild<Image>(parent, "Frame", {width, 0}).Object();
    Paint(newFrame, FrameColor);
    auto& layout = newFrame.Add<ColumnLayout>();
    layout.SetPadding(FramePadding);
    layout.SetSpacing(FramePadding);
    layout.SetChildAlign(Align::UpperCenter);
    layout.SetControl(false, true);
    if (drop) newFrame.Add<DropArea>().Drop.Subscribe(std::move(drop)).Release();
    // While fill runs, added parts land in this frame. The outer frame is put back afterwards,
    // which lets frames be nested. Parts added after this call are no longer inside.
    const auto outer = std::exchange(frame, &newFrame);
    fill();
    frame = outer;
    return newFrame;
}

void ToolWindow::AddCross(SceneObject& frame, const std::string& name, std::function<void()> act) {
    SceneObject& cross = AddButton(frame, name, {CrossSize, CrossSize}, std::move(act)).Object();
    cross.Rectangle()->Place({1, 1}, {-CrossSize / 2, -CrossSize / 2}, {CrossSize, CrossSize});
    // Without this, the column layout of a frame would give the cross a row of its own instead of
    // leaving it in the corner.
    cross.Add<LayoutElement>().SetIgnored(true);
    Paint(cross, ButtonColor);
    AddText(cross, "×", 34);
}

// Replaces the head or foot and fits the list into the space that remains.
SceneObject& ToolWindow::SetEdge(Ref<SceneObject>& edge, bool isAbove, float height) {
    if (edge) edge->Destroy();
    const float width = size.x - 2 * Gap, side = isAbove ? 1 : -1;
    edge = &AddChild<RectTransform>(Area().Object(), isAbove ? "Head" : "Foot", {width, height}).Object();
    edge->Rectangle()->SetAnchoredPosition({0, side * (size.y / 2 - Gap - height / 2)});
    const auto spaceOf = [](const Ref<SceneObject>& row) { return row ? row->Rectangle()->Height() + Gap : 0; };
    // The edge was assigned above, so its height is already included. In a window of 1060 x 1700
    // with a head of 40 and no foot, the list becomes 1700 - 16 - 48 = 1636 high and moves down by
    // 24.
    list->Rectangle().SetSize({width, size.y - 2 * Gap - spaceOf(head) - spaceOf(foot)});
    list->Rectangle().SetAnchoredPosition({0, (spaceOf(foot) - spaceOf(head)) / 2});
    return *edge;
}

void ToolWindow::SetTitle(const std::string& title, std::function<void()> close) {
    constexpr float TextSize = 30, Inset = 20;
    // The title takes the place of the head, so SetTitle() and SetHead() replace each other's row.
    SceneObject& row = SetEdge(head, true, CrossSize);
    Text& text = AddText(row, title, TextSize);
    text.SetStyle({.size = TextSize, .align = TextAlign::Left});
    text.Rectangle().Place({0.5f, 0.5f}, {Inset / 2, 0}, {size.x - 2 * Gap - Inset, CrossSize});
    AddCross(row, "Закрыть", std::move(close));
}

void ToolWindow::SetHead(const std::vector<Button>& buttons, float height) {
    FillRow(SetEdge(head, true, height), buttons);
}
void ToolWindow::SetFoot(const std::vector<Button>& buttons, float height) {
    FillRow(SetEdge(foot, false, height), buttons);
}

const SceneObject* ToolWindow::Find(const std::string& text) const {
    // Boxes of buttons are named after their text. Only the list is searched, not head or foot,
    // and buttons that Clear() has just destroyed are skipped.
    for (const auto* button : list->Object().GetAllBelow<Engine::Button>())
        if (button->Object().Name() == text && !button->Object().IsDestroyed()) return &button->Object();
    return nullptr;
}

Text& ToolWindow::AddLine(const std::string& text, float height) { return AddText(AddPart(height), text, 34); }

SceneObject& ToolWindow::AddRow(const std::vector<Button>& buttons, float height) {
    return FillRow(AddPart(height), buttons);
}

SceneObject& ToolWindow::FillRow(SceneObject& row, const std::vector<Button>& buttons) {
    const float width = row.Rectangle()->Width(), height = row.Rectangle()->Height();
    // A column is a button with its gap; the last gap falls outside the row. In a width of 392,
    // four buttons get columns of 100 and are 92 wide, with centres at -150, -50, 50 and 150.
    const float columnWidth = (width + Gap) / static_cast<float>(buttons.size());
    float x = (columnWidth - Gap - width) / 2;
    std::string label;
    for (const Button& button : buttons) {
        // x moves on even for a blank entry, which thereby keeps its column free.
        const Vector2 size(columnWidth - Gap, height), position(std::exchange(x, x + columnWidth), 0);
        if (button.text.empty() && !button.icon && !button.onTyped) continue; // gap
        // In a row of "Moves", a "-" button, a field and a "+" button, the field is named
        // "Moves:", since "-" can be pressed and does not replace the label.
        const std::string fieldName = label.empty() ? "Field" : label + ":";  // the text before a field is its name
        SceneObject& box = AddChild<Image>(row, button.onTyped ? fieldName : button.text, size).Object();
        if (button.onTyped)
            label.clear();
        else if (label.empty() || !button.onPressed) // skips buttons such as "-" between the name and the field
            label = button.text;
        box.Rectangle()->SetAnchoredPosition(position);
        Fill(box, button, size);
        // Remembers only the first marked row, for ShowMarked().
        if (button.isMarked && !marked) marked = &row;
    }
    return row;
}

void ToolWindow::ShowMarked() {
    list->StartRoutine([this]() -> Routine {
        // Waits until the new rows have been laid out; before that, their positions and the
        // content's height are not final.
        co_await EndOfFrame();
        if (!marked) co_return;
        const Base::Rect content = list->Content()->OwnRect();
        // Fraction of the height, counted from the bottom. With content from -2000 to 0, a row at
        // -500 gives 0.75.
        list->SetPosition(Axis::Vertical, (marked->LocalPosition().y - content.y) / content.height);
    });
}

void ToolWindow::Fill(SceneObject& box, const Button& button, Vector2 size) {
    if (button.onTyped) {
        const auto onChanged = [onTyped = button.onTyped](const std::string& text) { onTyped(Base::Trim(text)); };
        TextField& field = MakeField(box, "", button.text, onChanged); // without blanks at both ends
        if (button.onSettled)
            (button.settlesWithEachKey ? field.Changed : field.EditingEnded)
                .Subscribe([&field, settled = button.onSettled](const std::string& typed) {
                    if (field.IsDestroyed()) return; // the callback's data may be destroyed, too
                    // Measured before the text is replaced, as typed may refer to the field's own
                    // text. If "5" was deleted, the length is 0 and the restored "5" is longer, so
                    // it gets selected.
                    const std::size_t length = typed.size();
                    field.SetTextSilently(settled());
                    // A deleted text has come back. It is selected, so that the next key replaces it.
                    if (field.Text().size() > length) field.SelectAll();
                })
                .Release();
        return;
    }
    Paint(box, button.isMarked ? MarkedColor : ButtonColor);
    // Added even if nothing happens on a press, because Find() looks for this component.
    auto& clicked = box.Add<Engine::Button>().Clicked;
    if (button.onPressed) clicked.Subscribe(button.onPressed).Release();
    // A named button 100 high gives 38 to the name. At a width of 100, the icon is then min(100,
    // 62) - 10 = 52 wide, and its centre moves up by 19.
    const float nameHeight = button.icon && button.isNamed ? NameFraction * size.y : 0;
    if (button.icon) {
        const float side = std::min(size.x, size.y - nameHeight) - 10;
        const auto add = [&](const char* name, const std::shared_ptr<Sprite>& sprite, Base::Color color) {
            Image& icon = AddChild<Image>(box, name, {side, side});
            icon.Rectangle().SetAnchoredPosition({0, nameHeight / 2});
            icon.SetSprite(sprite);
            icon.SetKeepsAspect(true);
            icon.SetColor(color);
            icon.takesTouches = false;
        };
        if (button.shadow) add("Shadow", button.shadow, {});
        add("Icon", button.icon, button.tint);
        AddHint(box, button.text);
    }
    if (!button.icon || button.isNamed) {
        Text& name = AddText(box, button.text, FontSizeFor(button.text, size.x));
        if (button.icon) name.Rectangle().Place({0.5f, 0}, {0, nameHeight / 2}, {size.x, nameHeight});
    }
    if (button.configure) {
        // For a button with an icon, AddHint() has already added this component, and both use the
        // same one.
        auto& clicks = box.GetOrAdd<ClickableObject>();
        clicks.RightMouseClick.Subscribe(button.configure).Release();
        // If the button has a press action, a tap already triggers that and must not configure as
        // well.
        if (!button.onPressed)
            clicks.FingerClick.Subscribe(button.configure).Release(); // a finger has no second button
    }
    const auto addMark = [&box](const char* name, float corner, Base::Color color) {
        Image& mark = AddChild<Image>(box, name, {12, 12});
        mark.Rectangle().Place({corner, 1}, {corner > 0 ? -10.0f : 10.0f, -10}, {12, 12});
        mark.SetColor(color);
        mark.takesTouches = false;
    };
    if (button.isConfigurable) addMark("Configurable", 1, ConfigurableColor);
    // Only a switch that is off needs this mark; one that is on has the marked colour.
    if (button.isSwitch && !button.isMarked) addMark("Off", 0, OffColor);
    if (button.onDragged) MakeDraggable(box, button.icon, button.onDragged);
    // Shares the component with MakeDraggable(), so a button can be both dragged and dropped on.
    if (button.drop)
        box.GetOrAdd<DragDropComponent>().Drop.Subscribe([drop = button.drop](auto&) { drop(); }).Release();
}

void ToolWindow::AddGrid(const std::vector<Button>& buttons, std::size_t columns, float height) {
    // Ten buttons in 4 columns give rows of 4, 4 and 2, the last filled up with blanks. A first
    // row that is not full is not filled up: its buttons share the whole width. The number of
    // columns must be above 0.
    for (std::size_t first = 0; first < buttons.size(); first += columns) {
        const auto end = buttons.begin() + static_cast<std::ptrdiff_t>(std::min(first + columns, buttons.size()));
        std::vector<Button> row(buttons.begin() + static_cast<std::ptrdiff_t>(first), end);
        if (first > 0) row.resize(columns); // keeps the buttons as wide as in other rows
        AddRow(row, height);
    }
}

void ToolWindow::AddSearch(const std::string& hint, std::function<void(const std::string&)> fill,
                           const std::string& text) {
    SceneObject& box = AddChild<Image>(AddPart(80), "Field", {RowWidth(), 80}).Object();
    // Counted after the field was added, so typing clears only what is below it and the field
    // itself survives. Everything added below later is cleared too. Use it outside AddFrame(), as
    // results of typing go to the list itself.
    const auto partsAbove = static_cast<std::size_t>(
        std::ranges::count_if(list->Content()->Object().Children(), [](auto& part) { return !part->IsDestroyed(); }));
    // Shows the results for the initial text. This has to precede the next statement, which moves
    // the function away.
    fill(text);
    MakeField(box, hint, text, [this, partsAbove, fill = std::move(fill)](const std::string& typed) {
        Clear(partsAbove);
        fill(typed);
    });
}

SceneObject& AddToolButton(const std::string& text, Vector2 position, std::function<void()> act, float width) {
    SceneObject& canvas = AddToolCanvas("Tools").Object();
    SceneObject& button = AddButton(canvas, text, {width, 80}, std::move(act)).Object();
    const Vector2 corner(position.x < 0 ? 0.0f : 1.0f, 1); // on wider screens, it stays at the edge beside the game
    // The position is measured from the middle of the reference screen and converted to an offset
    // from the upper corner on its side. For (-500, 1100), the left corner is at (-562.5, 1218),
    // so the offset is (62.5, -118).
    button.Rectangle()->Place(corner, position - (corner - Vector2(0.5f, 0.5f)) * ScreenSize, {width, 80});
    Paint(button, BackgroundColor);
    AddText(button, text, 34);
    // Returns the canvas rather than the button, so that the caller can hide or destroy the whole.
    return canvas;
}

} // namespace Puzzle::Match3
