/*
 * Keeps two descriptions of a rectangle in step: anchors, pivot, position and extra size on one
 * side, the object's local position and the resulting size on the other. Setters change the first
 * and call UpdateFromAnchors(), which derives the second and passes changes down to the children.
 * PositionWasSet() goes the opposite way. Layout marks travel upwards instead, until the topmost
 * rectangle requests a layout.
 */
#include "engine/ui/RectTransform.h"

#include "engine/input/ScreenPoint.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"

namespace Engine {

using Base::Vector2;
using Base::Vector3;

void RectTransform::Attached() {
    SceneObject& object = Object();
    if (object.rectangle) return;
    object.rectangle = this;
    // Derives the anchored position from the object's present place, so that attaching does not
    // move it. The children are updated next because they now have a parent rectangle to refer to.
    PositionWasSet();
    for (auto& child : object.Children())
        if (child->Rectangle()) child->Rectangle()->UpdateFromAnchors();
    MarkForLayout();
}

void RectTransform::Describe(Base::Fields& f) {
    FIELDS(f, anchorMin, anchorMax, pivot, position);
    f("size", extraSize);
}

RectTransform* RectTransform::ParentRectangle() const {
    const SceneObject* parent = Object().Parent();
    return parent ? parent->Rectangle() : nullptr;
}

// --- from the anchors to the place, and back

Vector2 RectTransform::AnchorPoint() const {
    const RectTransform* parent = ParentRectangle();
    // Measured from the parent's pivot, the origin of the children's local positions. In a parent
    // 200 wide with pivot 0.5, anchors at 1 give (1 - 0.5) * 200 = 100.
    return parent ? (anchorMin + (anchorMax - anchorMin) * pivot - parent->pivot) * parent->size : Vector2();
}

Vector2 RectTransform::AnchorAreaSize() const {
    const RectTransform* parent = ParentRectangle();
    return parent ? (anchorMax - anchorMin) * parent->size : Vector2();
}

void RectTransform::UpdateFromAnchors() {
    SceneObject& object = Object();
    const Vector2 newPosition = AnchorPoint() + position;
    if (newPosition != object.localPosition.XY()) {
        object.localPosition = Vector3(newPosition, object.localPosition.z);
        object.MarkMoved();
    }
    const Vector2 newSize = AnchorAreaSize() + extraSize;
    // Children depend only on the size and pivot of their parent, so a mere move ends here.
    if (newSize == size && pivot == pivotOfChildren) return;
    const bool sizeChanged = newSize != size;
    // Must be stored before the loop, since the children read the size from their parent.
    size = newSize;
    pivotOfChildren = pivot;
    for (auto& child : object.Children())
        if (child->Rectangle()) child->Rectangle()->UpdateFromAnchors();
    if (sizeChanged) MarkForLayout();
}

void RectTransform::PositionWasSet() { position = Object().LocalPosition().XY() - AnchorPoint(); }

void RectTransform::ParentChanged() {
    UpdateFromAnchors();
    MarkForLayout();
}

// --- setters

void RectTransform::SetAnchors(Vector2 lowerLeft, Vector2 upperRight) {
    anchorMin = lowerLeft;
    anchorMax = upperRight;
    UpdateFromAnchors();
}

void RectTransform::SetPivot(Vector2 value) {
    pivot = value;
    UpdateFromAnchors();
}

void RectTransform::SetAnchoredPosition(Vector2 value) {
    position = value;
    UpdateFromAnchors();
}

void RectTransform::SetExtraSize(Vector2 value) {
    extraSize = value;
    UpdateFromAnchors();
}

// In a parent 300 wide with anchors at 0 and 1, a width of 280 is stored as -20.
void RectTransform::SetSize(Vector2 value) { SetExtraSize(value - AnchorAreaSize()); }

void RectTransform::SetSize(Axis axis, float value) {
    Vector2 newSize = size;
    Along(axis, newSize) = value;
    SetSize(newSize);
}

void RectTransform::SetOffsets(Vector2 lowerLeft, Vector2 upperRight) {
    extraSize = upperRight - lowerLeft;
    // The position belongs to the pivot: a margin of 10 on both sides gives an extra size of -20,
    // and with pivot 0.5 a position of 10 - 10 = 0.
    position = lowerLeft + pivot * extraSize;
    UpdateFromAnchors();
}

void RectTransform::Stretch(float margin) {
    anchorMin = {0, 0};
    anchorMax = {1, 1};
    SetOffsets({margin, margin}, {-margin, -margin});
}

void RectTransform::Place(Vector2 anchor, Vector2 anchoredPosition, Vector2 newSize) {
    anchorMin = anchorMax = anchor;
    position = anchoredPosition;
    extraSize = newSize;
    UpdateFromAnchors();
}

// --- in the world

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const Base::Rect r = OwnRect();
    const Vector2 low = r.Min(), high = r.Max();
    const Base::Matrix& world = Object().WorldMatrix();
    return {world.Point(low), world.Point({low.x, high.y}), world.Point(high), world.Point({high.x, low.y})};
}

std::optional<Vector2> RectTransform::ScreenToLocal(Vector2 screenPoint, const Camera* camera) const {
    const auto found = FindOnPlane(Object(), screenPoint, camera);
    return found ? std::optional(found->local) : std::nullopt;
}

bool RectTransform::IsAt(Vector2 screenPoint) const {
    const auto* canvas = Object().GetAbove<Canvas>();
    const auto point = ScreenToLocal(screenPoint, canvas ? canvas->GetCamera() : nullptr);
    return point && OwnRect().Contains(*point);
}

// --- layout

void RectTransform::MarkForLayout() {
    // The own mark is no reason to stop: after a change of parent, this rectangle may be marked
    // while those above are not.
    layoutIsOld = true;
    RectTransform* rectangle = this;
    while (RectTransform* parent = rectangle->ParentRectangle()) {
        if (parent->layoutIsOld) return; // all above are marked already
        parent->layoutIsOld = true;
        rectangle = parent;
    }
    Ui::RequestLayout(*rectangle);
}

} // namespace Engine
