#include "match3/tools/ToolWindow.h"

#include "base/Text.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using namespace Engine;
using Base::Vector2;

namespace {

constexpr Vector2 ScreenSize(1125, 2436);
constexpr int Order = 20'000; // above all that players see
constexpr float Gap = 8;
constexpr Base::Color Back(0.1f, 0.12f, 0.16f, 0.97f), Plain(0.27f, 0.32f, 0.42f, 1), Marked(0.2f, 0.6f, 0.3f, 1);

Canvas& AddToolCanvas(const std::string& name) {
    Canvas& canvas = AddCanvas(name, nullptr, ScreenSize, 0.5f);
    canvas.SetOrder(Order);
    return canvas;
}

void Paint(SceneObject& object, Base::Color color) { object.Get<Image>()->SetColor(color); }

/// At which no word is broken.
float SizeOf(const std::string& text, float width) {
    constexpr float Largest = 36, LetterWidth = 0.68f; // of the size
    std::size_t longest = 1;
    for (auto& word : Base::Split(text, " ")) longest = std::max(longest, Base::ToUtf16(word).size());
    return std::min(Largest, width / (LetterWidth * static_cast<float>(longest)));
}

void MakeField(SceneObject& box, const std::string& hint, const std::string& text,
               const std::function<void(const std::string&)>& changed) {
    Paint(box, Plain);
    Text& hintText = AddText(box, hint, 34);
    hintText.SetColor({1, 1, 1, 0.4f});
    auto& field = box.Add<TextField>();
    field.SetParts(&AddText(box, "", 34), &hintText.Object());
    field.SetTextSilently(text);
    field.Changed.Subscribe(changed).Release();
}

} // namespace

ToolWindow::ToolWindow(const std::string& name, Vector2 position, Vector2 size)
    : canvas(&AddToolCanvas(name)), width(size.x - 2 * Gap) {
    SceneObject& back = AddChild<Image>(canvas->Object(), "Back", size).Object();
    back.Rectangle()->SetAnchoredPosition(position);
    Paint(back, Back);
    list = &AddList(back, "List", size - Vector2(2 * Gap, 2 * Gap), Gap);
    Show(false);
}

ToolWindow::~ToolWindow() {
    if (canvas) canvas->Object().Destroy();
}

void ToolWindow::Show(bool isShown) { canvas->Object().SetActive(isShown); }
bool ToolWindow::IsShown() const { return canvas->Object().IsActive(); }

void ToolWindow::Clear() {
    for (auto& part : list->Content()->Object().Children()) part->Destroy();
}

SceneObject& ToolWindow::AddPart(float height) {
    SceneObject& part = AddChild<RectTransform>(list->Content()->Object(), "Part", {width, height}).Object();
    auto& wish = part.Add<LayoutElement>();
    wish.width.preferred = width;
    wish.height.preferred = height;
    return part;
}

Text& ToolWindow::AddLine(const std::string& text, float height) { return AddText(AddPart(height), text, 34); }

void ToolWindow::AddRow(const std::vector<Button>& buttons, float height) {
    SceneObject& row = AddPart(height);
    const float each = (width + Gap) / static_cast<float>(buttons.size());
    float x = (each - Gap - width) / 2;
    for (const Button& button : buttons) {
        const Vector2 size(each - Gap, height), position(std::exchange(x, x + each), 0);
        if (button.typed) {
            SceneObject& box = AddChild<Image>(row, "Field", size).Object();
            box.Rectangle()->SetAnchoredPosition(position);
            MakeField(box, "", button.text, button.typed);
            continue;
        }
        SceneObject& object = AddButton(row, button.text, size, button.act).Object();
        object.Rectangle()->SetAnchoredPosition(position);
        Paint(object, button.isMarked ? Marked : Plain);
        if (button.icon) {
            Image& icon = AddChild<Image>(object, "Icon", {height - 10, height - 10});
            icon.SetSprite(button.icon);
            icon.takesTouches = false;
        } else {
            AddText(object, button.text, SizeOf(button.text, size.x));
        }
    }
}

void ToolWindow::AddGrid(const std::vector<Button>& buttons, std::size_t columns, float height) {
    for (std::size_t first = 0; first < buttons.size(); first += columns) {
        const auto end = buttons.begin() + static_cast<std::ptrdiff_t>(std::min(first + columns, buttons.size()));
        std::vector<Button> row(buttons.begin() + static_cast<std::ptrdiff_t>(first), end);
        if (first > 0) row.resize(columns); // the last one is as wide as the others
        AddRow(row, height);
    }
}

void ToolWindow::AddField(const std::string& hint, const std::function<void(const std::string&)>& changed) {
    MakeField(AddChild<Image>(AddPart(80), "Field", {width, 80}).Object(), hint, "", changed);
}

SceneObject& AddToolButton(const std::string& text, Vector2 position, std::function<void()> act) {
    SceneObject& canvas = AddToolCanvas("Tools").Object();
    SceneObject& button = AddButton(canvas, text, {150, 80}, std::move(act)).Object();
    button.Rectangle()->SetAnchoredPosition(position);
    Paint(button, Back);
    AddText(button, text, 34);
    return canvas;
}

} // namespace Puzzle::Match3
