#include "engine/ui/RegisterUi.h"

#include "engine/content/Content.h"
#include "engine/input/Collider2D.h"
#include "engine/input/EventDispatcher.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"

namespace Engine {

namespace {

/// A colour that goes with a name, so that neighbours can be told apart.
Base::Color ColorFor(const std::string& label) {
    std::uint32_t mixed = 2166136261u;
    for (const char c : label) mixed = (mixed ^ static_cast<unsigned char>(c)) * 16777619u;
    const float turn = static_cast<float>(mixed % 360) * Base::DegreesToRadians;
    const auto part = [&](float offset) { return 0.65f + 0.2f * std::cos(turn + offset); };
    return {part(0), part(2.1f), part(4.2f), 1};
}

void AddPlate(SceneObject& object, const std::string& label, const Base::FieldMarks&) {
    object.GetOrAdd<Image>().SetColor(ColorFor(label));
}

void AddLabel(SceneObject& object, const std::string& label, const Base::FieldMarks&) {
    Text& text = AddChild<Text>(object, "Label", {});
    text.Rectangle().Stretch();
    text.SetText(label);
    text.SetFontSize(30);
    text.takesTouches = false;
}

void AddLabelledPlate(SceneObject& object, const std::string& label, const Base::FieldMarks& marks) {
    AddPlate(object, label, marks);
    if (!object.GetBelow<Text>()) AddLabel(object, label, marks);
}

void SayLabel(SceneObject& object, const std::string& label, const Base::FieldMarks&) {
    object.Get<Text>()->SetText(label);
}

} // namespace

void RegisterUi(Content& content) {
    content.components.Add<RectTransform, Canvas, HitTester, CanvasGroup, Mask>();
    content.components.Add<Image, TextureImage, TouchArea, Text>();
    content.components.Add<Button, Toggle, ToggleGroup, Slider, TextField, DropDown, ScrollView>();
    content.components.Add<RowLayout, ColumnLayout, GridLayout, LayoutElement, SizeFitter, AspectFitter>();
    content.components.Add<EventDispatcher, BoxCollider2D, PolygonCollider2D>();

    StandIns& standIns = content.standIns;
    standIns.emptyLook = {{220, 60}, AddLabel};
    standIns.SetLook<RectTransform>({});
    standIns.SetLook<Graphic>({{100, 100}});
    standIns.SetLook<Image>({{100, 100}, AddPlate});
    standIns.SetLook<Text>({{320, 60}, SayLabel});
    standIns.SetLook<Control>({{260, 100}, AddLabelledPlate});
    standIns.SetLook<Toggle>({{100, 100}, AddPlate});
    standIns.SetLook<ScrollView>({{600, 600}, AddPlate});
}

} // namespace Engine
