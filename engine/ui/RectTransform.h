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

/// The rectangle of a UI object. Its place and size follow from its anchors, which are points of the parent's
/// rectangle in shares of its size, and from what is added to them. All of it is right at any time, in templates too;
/// setting the local position of the object moves the rectangle.
class RectTransform final : public Component {
public:
    Base::Vector2 AnchorMin() const { return anchorMin; }
    Base::Vector2 AnchorMax() const { return anchorMax; }
    /// Keeps the anchored position and the extra size, so that the rectangle may move.
    void SetAnchors(Base::Vector2 lowerLeft, Base::Vector2 upperRight);
    void SetAnchors(Base::Vector2 point) { SetAnchors(point, point); }

    /// The point that stands on the object's position, and about which it turns and grows; in shares of the size.
    Base::Vector2 Pivot() const { return pivot; }
    void SetPivot(Base::Vector2 value);

    /// From the anchors to the pivot.
    Base::Vector2 AnchoredPosition() const { return position; }
    void SetAnchoredPosition(Base::Vector2 value);

    /// How much larger it is than the area between its anchors.
    Base::Vector2 ExtraSize() const { return extraSize; }
    void SetExtraSize(Base::Vector2 value);

    Base::Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    /// With the present anchors.
    void SetSize(Base::Vector2 value);
    void SetSize(Axis axis, float value);
    void SetWidth(float value) { SetSize(Axis::Horizontal, value); }
    void SetHeight(float value) { SetSize(Axis::Vertical, value); }

    /// From the anchors to the edges.
    Base::Vector2 LowerLeftOffset() const { return position - pivot * extraSize; }
    void SetOffsets(Base::Vector2 lowerLeft, Base::Vector2 upperRight);

    /// Fills the parent, but for a margin.
    void Stretch(float margin = 0);
    /// At a point of the parent, with a size: `Place({0.5f, 1}, {0, -40}, {300, 80})` hangs below the upper edge.
    void Place(Base::Vector2 anchor, Base::Vector2 anchoredPosition, Base::Vector2 newSize);

    /// In its own space, where the pivot is the origin.
    Base::Rect OwnRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    /// Bottom left, top left, top right, bottom right.
    std::array<Base::Vector3, 4> WorldCorners() const;
    /// The point of its own space that is seen at this point of the screen; none when it is seen from the edge or lies
    /// behind the camera. Without a camera the world's unit is a pixel.
    std::optional<Base::Vector2> ScreenToLocal(Base::Vector2 screenPoint, const Camera* camera) const;

    /// Whether it is seen at this point of the screen, through the camera of its canvas.
    bool IsAt(Base::Vector2 screenPoint) const;

    RectTransform* ParentRectangle() const;

    /// The layout of this object, and of what depends on its size, is done anew before the next picture.
    void MarkForLayout();

    /// The layout group or fitter that sets its place or size at the moment.
    const Component* Driver() const { return driver; }
    void SetDriver(const Component* value) { driver = value; }

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { Follow(); }

protected:
    void Attached() override;
    void Loaded() override { Follow(); }

private:
    friend class LayoutPass;
    friend class Ui;
    friend class SceneObject;

    /// Where on the parent the anchored position is counted from.
    Base::Vector2 Reference() const;
    Base::Vector2 AnchorArea() const;
    /// Takes place and size from the anchors and lets those below follow.
    void Follow();

    // What the scene tells.
    void PositionWasSet();
    void ParentChanged();

    Base::Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, position, extraSize{100, 100};
    Base::Vector2 size{100, 100}, pivotOfChildren{0.5f, 0.5f}; // what the children have followed
    const Component* driver = nullptr;
    bool layoutIsOld = true;
};

} // namespace Engine
