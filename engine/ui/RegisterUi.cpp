#include "engine/ui/RegisterUi.h"

#include "base/Text.h"
#include "engine/content/Content.h"
#include "engine/input/Collider2D.h"
#include "engine/input/EventDispatcher.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasRaycastIgnore.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/PaidButton.h"
#include "engine/ui/ParticleImage.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"

namespace Engine {

using Base::Vector2;

namespace {

/// Returns a colour that depends on the text, so that neighbours can be told apart.
Base::Color ColorFor(const std::string& label) {
    // The hash picks one of 360 angles. The three cosines are about a third of a turn apart and
    // stay between 0.45 and 0.85, so black text stands out on each of these colours.
    const float turn = static_cast<float>(Base::StableHash(label) % 360) * Base::DegreesToRadians;
    const auto part = [&](float offset) { return 0.65f + 0.2f * std::cos(turn + offset); };
    return {part(0), part(2.1f), part(4.2f), 1};
}

void AddPlate(Component& component, const std::string& label, const Base::FieldMarks&) {
    component.Object().GetOrAdd<Image>().SetColor(ColorFor(label));
}

void AddLabel(SceneObject& object, const std::string& label) {
    if (!object.GetBelow<Text>()) AddText(object, label).SetColor(Base::Color::Black);
}

void AddControl(Component& component, const std::string& label, const Base::FieldMarks& marks) {
    AddPlate(component, label, marks);
    AddLabel(component.Object(), label);
}

void ShowLabel(Component& component, const std::string& label, const Base::FieldMarks&) {
    auto& text = static_cast<Text&>(component);
    text.SetText(label);
    text.SetColor(Base::Color::Black);
}

/// For objects without a visible component, such as those that code only switches on and off.
void NameEmpty(Component& component, const std::string& label, const Base::FieldMarks&) {
    AddLabel(component.Object(), label);
}

void MakeScrollView(Component& component, const std::string& label, const Base::FieldMarks& marks) {
    AddPlate(component, label, marks);
    MakeList(static_cast<ScrollView&>(component), 10, Axis::Vertical);
}

void MakeSlider(Component& component, const std::string& label, const Base::FieldMarks& marks) {
    auto& fill = AddChild<Image>(component.Object(), "Fill", {});
    // This has to come before SetParts(), which calls Slider::Show(). For a plain image, Show()
    // narrows the anchors along the slider's axis to the value, and a later Stretch() would widen
    // them to the whole parent again.
    fill.Rectangle().Stretch();
    fill.SetColor({1, 1, 1, 0.5f});
    static_cast<Slider&>(component).SetParts(&fill.Rectangle(), nullptr);
    AddControl(component, label, marks);
}

void Place(SceneObject& object, Vector2 middle, Vector2 size) {
    // A driven rectangle gets its place from a layout group or fitter, so it is left alone. An
    // object without a rectangle takes only the position, and the size is dropped.
    if (object.Rectangle() && object.Rectangle()->Driver()) return;
    if (object.Rectangle())
        object.Rectangle()->Place({0.5f, 0.5f}, middle, size);
    else
        object.SetLocalPosition(middle);
}

void AddPaper(SceneObject& root, Vector2 size) {
    // A root that already has a graphic keeps its own look and size.
    if (root.Get<Graphic>()) return;
    auto& paper = root.Add<Image>();
    paper.SetColor({1, 0.96f, 0.88f, 1});
    paper.Rectangle().SetSize(size);
}

} // namespace

void RegisterUi(Content& content) {
    content.components.Add<RectTransform, Canvas, CanvasRaycastIgnore, HitTester, CanvasGroup, Mask, PaidButton>();
    content.components.Add<Image, TextureImage, ParticleImage, Text, TermText, TouchArea>();
    content.components.Add<Button, Toggle, ToggleGroup, Slider, TextField, ScrollView>();
    content.components.Add<RowLayout, ColumnLayout, GridLayout, LayoutElement, SizeFitter, AspectFitter>();
    content.components.Add<EventDispatcher, BoxCollider2D, PolygonCollider2D>();

    content.standIns.setRect = Place;
    content.standIns.decorateRoot = AddPaper;
    content.standIns.emptyLook = {{220, 60}, NameEmpty};
    content.standIns.SetLook<RectTransform>({});
    content.standIns.SetLook<Graphic>({{100, 100}});
    content.standIns.SetLook<Image>({{100, 100}, AddPlate});
    // ShowLabel(), MakeSlider() and MakeScrollView() cast their component without a check, so each
    // may be set only for the type it casts to, or for one derived from it.
    content.standIns.SetLook<Text>({{300, 60}, ShowLabel});
    content.standIns.SetLook<Control>({{260, 100}, AddControl});
    content.standIns.SetLook<Slider>({{260, 100}, MakeSlider});
    content.standIns.SetLook<ScrollView>({{600, 600}, MakeScrollView});
}

} // namespace Engine
