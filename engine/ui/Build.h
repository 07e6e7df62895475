#pragma once

#include "base/Function.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class Button;
class Canvas;
class ScrollView;
class Text;

// Functions to build screens in code, one line for each object:
//
//     Canvas& canvas = AddCanvas("Shop", &uiCamera, {1125, 2436});
//     ScrollView& list = AddList(canvas.Object(), "Offers", {900, 1500}, 20);
//     for (auto& offer : offers) {
//         Button& button = AddButton(list.Content()->Object(), offer.id, {860, 200}, [&] { Buy(offer); });
//         AddText(button.Object(), offer.title);
//     }

/// Adds a canvas that takes touches to the active scene. See Canvas::SetCamera() and SetReferenceSize().
Canvas& AddCanvas(std::string name, Camera* camera = nullptr, Base::Vector2 referenceSize = {}, float match = 0);

/// Adds a child with a component, in the middle of its parent: `AddChild<Image>(panel, "Icon", {64, 64})`.
template <class T>
T& AddChild(SceneObject& parent, std::string name, Base::Vector2 size) {
    T& added = parent.AddChild(std::move(name)).template GetOrAdd<T>();
    added.Object().template GetOrAdd<RectTransform>().SetSize(size);
    return added;
}

/// Adds a button with an image as its background.
Button& AddButton(SceneObject& parent, std::string name, Base::Vector2 size, std::function<void()> clicked = {});

/// Adds a text that fills the parent. Text that is too long for it gets smaller.
Text& AddText(SceneObject& parent, std::string text, float size = 36);

/// Adds a scroll view whose Content() is a column or a row: objects that are added below Content() are placed one after
/// the other, and the content grows with them.
ScrollView& AddList(SceneObject& parent, std::string name, Base::Vector2 size, float spacing = 0,
                    Axis axis = Axis::Vertical);
/// Like AddList(), for an existing scroll view that has no content yet.
void MakeList(ScrollView& view, float spacing, Axis axis);

} // namespace Engine
