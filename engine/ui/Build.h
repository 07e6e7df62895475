#pragma once

#include "base/Function.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class Button;
class Canvas;
class ScrollView;
class Text;

// Screens built in code, a line for each thing:
//
//     Canvas& canvas = AddCanvas("Shop", &uiCamera, {1125, 2436});
//     ScrollView& list = AddList(canvas.Object(), "Offers", {900, 1500}, 20);
//     for (auto& offer : offers) {
//         Button& button = AddButton(list.Content()->Object(), offer.id, {860, 200}, [&] { Buy(offer); });
//         AddText(button.Object(), offer.title);
//     }

/// A canvas that catches touches. Without a camera it lies over everything.
Canvas& AddCanvas(std::string name, Camera* camera = nullptr, Base::Vector2 referenceSize = {}, float match = 0);

/// A child in the middle of its parent, with a component: `AddChild<Image>(panel, "Icon", {64, 64})`.
template <class T>
T& AddChild(SceneObject& parent, std::string name, Base::Vector2 size) {
    T& added = parent.AddChild(std::move(name)).template GetOrAdd<T>();
    added.Object().template GetOrAdd<RectTransform>().SetSize(size);
    return added;
}

/// With an image as its background.
Button& AddButton(SceneObject& parent, std::string name, Base::Vector2 size, std::function<void()> clicked = {});

/// Fills the parent, and becomes smaller where it would not fit.
Text& AddText(SceneObject& parent, std::string text, float size = 36);

/// Shows a column, or a row, that is as long as what is put below its Content().
ScrollView& AddList(SceneObject& parent, std::string name, Base::Vector2 size, float spacing = 0,
                    Axis axis = Axis::Vertical);
/// Gives a scroll view such a content.
void MakeList(ScrollView& view, float spacing, Axis axis);

} // namespace Engine
