#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

#include <array>
#include <optional>

namespace Engine {

class Camera;

enum class Axis : std::uint8_t { Horizontal, Vertical };

inline float& Along(Axis axis, Base::Vector2& v) { return axis == Axis::Horizontal ? v.x : v.y; }
inline float Along(Axis axis, const Base::Vector2& v) { return axis == Axis::Horizontal ? v.x : v.y; }

/// Rectangle of a UI object. Its position and size follow from its anchors (points of the parent's rectangle, from 0 to
/// 1), the anchored position and the extra size. They are always up to date, in templates too. Setting the local
/// position of the object moves the rectangle.
class RectTransform final : public Component {
public:
    Base::Vector2 AnchorMin() const { return anchorMin; }
    Base::Vector2 AnchorMax() const { return anchorMax; }
    /// Keeps the anchored position and the extra size, so the rectangle may move and change its size.
    void SetAnchors(Base::Vector2 lowerLeft, Base::Vector2 upperRight);
    void SetAnchors(Base::Vector2 point) { SetAnchors(point, point); }

    /// Point of the rectangle, from 0 to 1, that is at the object's position. The object is rotated and scaled around
    /// it.
    Base::Vector2 Pivot() const { return pivot; }
    void SetPivot(Base::Vector2 value);

    /// Offset of the pivot from the anchors.
    Base::Vector2 AnchoredPosition() const { return position; }
    void SetAnchoredPosition(Base::Vector2 value);

    /// Size of the rectangle minus the size of the area between its anchors.
    Base::Vector2 ExtraSize() const { return extraSize; }
    void SetExtraSize(Base::Vector2 value);

    Base::Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    /// Changes the extra size so that the rectangle gets this size with its present anchors.
    void SetSize(Base::Vector2 value);
    void SetSize(Axis axis, float value);
    void SetWidth(float value) { SetSize(Axis::Horizontal, value); }
    void SetHeight(float value) { SetSize(Axis::Vertical, value); }

    /// Offset of the lower left corner from the lower left anchor.
    Base::Vector2 LowerLeftOffset() const { return position - pivot * extraSize; }
    /// Sets the offsets of both corners from their anchors.
    void SetOffsets(Base::Vector2 lowerLeft, Base::Vector2 upperRight);

    /// Fills the parent, except for a margin.
    void Stretch(float margin = 0);
    /// Anchors the rectangle at one point of the parent, with a fixed size: `Place({0.5f, 1}, {0, -40}, {300, 80})`
    /// puts its middle 40 units below the middle of the parent's upper edge.
    void Place(Base::Vector2 anchor, Base::Vector2 anchoredPosition, Base::Vector2 newSize);

    /// The rectangle in the object's own space, where the pivot is the origin.
    Base::Rect OwnRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    /// Bottom left, top left, top right, bottom right.
    std::array<Base::Vector3, 4> WorldCorners() const;
    /// Converts a point of the screen to the object's own space. Empty if the object is scaled to 0, or if the camera
    /// sees it exactly from its edge or has it behind itself. Without a camera, one unit of the world is one pixel.
    std::optional<Base::Vector2> ScreenToLocal(Base::Vector2 screenPoint, const Camera* camera) const;

    /// True if the rectangle is at this point of the screen, as seen by the camera of its canvas.
    bool IsAt(Base::Vector2 screenPoint) const;

    RectTransform* ParentRectangle() const;

    /// Requests a new layout of this object, and of all that depends on its size, before the next frame is drawn.
    void MarkForLayout();

    /// Layout group or fitter that sets the position or the size at present, or null.
    const Component* Driver() const { return driver; }
    void SetDriver(const Component* value) { driver = value; }

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { UpdateFromAnchors(); }

protected:
    void Attached() override;
    void Loaded() override { UpdateFromAnchors(); }

private:
    friend class LayoutPass;
    friend class Ui;
    friend class SceneObject;

    /// Point from which the anchored position is counted, in the parent's space.
    Base::Vector2 AnchorPoint() const;
    Base::Vector2 AnchorAreaSize() const;
    /// Updates position and size from the anchors, and lets the children do the same.
    void UpdateFromAnchors();

    /// Computes the anchored position from the object's local position, which has been set.
    void PositionWasSet();
    void ParentChanged();

    Base::Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, position, extraSize{100, 100};
    Base::Vector2 size{100, 100}, pivotOfChildren{0.5f, 0.5f}; // pivot at the last time when the children were updated
    const Component* driver = nullptr;
    bool layoutIsOld = true;
};

} // namespace Engine
