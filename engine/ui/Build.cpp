/*
 * Puts together the objects, components and layout settings of common screen parts and returns the
 * component that the caller goes on with. Buttons, texts and lists are made with AddChild(), which
 * gives the new child a RectTransform of the wanted size, while AddCanvas() starts from a new
 * object of App().scenes. AddList() makes only the scroll view and leaves its viewport, content
 * and layout to MakeList().
 */
#include "engine/ui/Build.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"

namespace Engine {

Canvas& AddCanvas(std::string name, Camera* camera, Base::Vector2 referenceSize, float match) {
    SceneObject& object = App().scenes.Add(std::move(name));
    // The hit tester must come first: the next line relies on the object having a canvas once it
    // is added.
    object.Add<HitTester>();
    auto& canvas = *object.Get<Canvas>();
    canvas.SetReferenceSize(referenceSize, match);
    canvas.SetCamera(camera);
    return canvas;
}

Button& AddButton(SceneObject& parent, std::string name, Base::Vector2 size, std::function<void()> clicked) {
    auto& button = AddChild<Image>(parent, std::move(name), size).Object().Add<Button>();
    if (clicked) button.Clicked.Subscribe(std::move(clicked)).Release();
    return button;
}

Text& AddText(SceneObject& parent, std::string text, float size) {
    constexpr float Smallest = 8;
    auto& added = AddChild<Text>(parent, "Text", {});
    added.Rectangle().Stretch();
    TextStyle style = added.Style();
    style.size = size;
    style.smallestSize = Smallest;
    added.SetStyle(std::move(style));
    added.SetText(std::move(text));
    // The text often covers a button that has to get the touch, and Canvas::FindHits() passes over
    // graphics that take none.
    added.takesTouches = false;
    return added;
}

ScrollView& AddList(SceneObject& parent, std::string name, Base::Vector2 size, float spacing, Axis axis) {
    auto& list = AddChild<ScrollView>(parent, std::move(name), size);
    MakeList(list, spacing, axis);
    return list;
}

void MakeList(ScrollView& view, float spacing, Axis axis) {
    const bool isColumn = axis == Axis::Vertical;
    view.horizontal = !isColumn;
    view.vertical = isColumn;
    if (!view.Object().Get<Graphic>()) view.Object().Add<TouchArea>(); // takes the touches between the entries
    SceneObject& viewport = AddChild<Mask>(view.Object(), "Viewport", {}).Object();
    viewport.Rectangle()->Stretch();

    auto& content = AddChild<RectTransform>(viewport, "Content", {});
    view.SetContent(&content);
    // A column hangs from the upper edge and is as wide as the viewport, with anchors (0, 1) and
    // (1, 1). A row starts at the left edge and is as high as it, with (0, 0) and (0, 1). The
    // pivot lies on the same edge, so the content grows away from it.
    content.SetAnchors({0, isColumn ? 1.0f : 0.0f}, {isColumn ? 1.0f : 0.0f, 1});
    content.SetPivot(isColumn ? Base::Vector2(0.5f, 1) : Base::Vector2(0, 0.5f));
    content.SetExtraSize({});
    content.SetAnchoredPosition({});
    SceneObject& object = content.Object();
    LineLayout& layout = isColumn ? static_cast<LineLayout&>(object.Add<ColumnLayout>()) : object.Add<RowLayout>();
    layout.SetSpacing(spacing);
    layout.SetChildAlign(isColumn ? Align::UpperCenter : Align::MiddleLeft);
    const auto fit = [&](bool isAlong) { return isAlong ? SizeFitter::Fit::Preferred : SizeFitter::Fit::Free; };
    // Only the side along the axis follows the entries; the anchors decide the other one. A column
    // thus has a free width and a preferred height.
    object.Add<SizeFitter>().SetFit(fit(!isColumn), fit(isColumn));
}

} // namespace Engine
