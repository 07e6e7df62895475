#include "engine/ui/Build.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"

namespace Engine {

Canvas& AddCanvas(std::string name, Camera* camera, Base::Vector2 referenceSize, float match) {
    SceneObject& object = App().scenes.Add(std::move(name));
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

ScrollView& AddList(SceneObject& parent, std::string name, Base::Vector2 size, float spacing, Axis axis) {
    auto& list = AddChild<ScrollView>(parent, std::move(name), size);
    list.horizontal = axis == Axis::Horizontal;
    list.vertical = axis == Axis::Vertical;
    list.Object().Add<TouchArea>(); // for touches between the entries

    auto& viewport = AddChild<Mask>(list.Object(), "Viewport", size);
    viewport.Object().Rectangle()->Stretch();
    auto& content = AddChild<SizeFitter>(viewport.Object(), "Content", {});
    LineLayout* layout;
    if (axis == Axis::Vertical) {
        layout = &content.Object().Add<ColumnLayout>();
        content.SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
        content.Rectangle().SetAnchors({0, 1}, {1, 1});
        content.Rectangle().SetPivot({0.5f, 1});
    } else {
        layout = &content.Object().Add<RowLayout>();
        content.SetFit(SizeFitter::Fit::Preferred, SizeFitter::Fit::Free);
        content.Rectangle().SetAnchors({0, 0}, {0, 1});
        content.Rectangle().SetPivot({0, 0.5f});
    }
    content.Rectangle().SetExtraSize({});
    content.Rectangle().SetAnchoredPosition({});
    layout->SetSpacing(spacing);
    layout->SetChildAlign(axis == Axis::Vertical ? Align::UpperCenter : Align::MiddleLeft);
    list.SetContent(&content.Rectangle());
    return list;
}

} // namespace Engine
