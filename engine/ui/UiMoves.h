#pragma once

#include "engine/motion/Tween.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

class CanvasGroup;
class Graphic;
class Image;
class ScrollView;

// Tweens for common properties of the UI. The start value is read when the tween first moves.

Tween MoveAnchoredTo(RectTransform& rectangle, Base::Vector2 position, float seconds);
/// Changes only one axis, so that other code may change the other one meanwhile.
Tween MoveAnchoredTo(RectTransform& rectangle, Axis axis, float position, float seconds);
Tween SizeTo(RectTransform& rectangle, Base::Vector2 size, float seconds);

/// Changes only the alpha.
Tween FadeTo(Graphic& graphic, float alpha, float seconds);
Tween FadeTo(CanvasGroup& group, float alpha, float seconds);

Tween FillTo(Image& image, float amount, float seconds);
/// Also ends when the player takes hold of the list.
Tween ScrollTo(ScrollView& view, Axis axis, float position, float seconds);

} // namespace Engine
