#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/ui/RectTransform.h"

#include <vector>

namespace Engine {

class CanvasGroup;
class Graphic;
class Mask;
struct Hit;

/// Draws the graphics on and below its object, in the order of the tree. The canvas has one place in the drawing order,
/// like any other renderer. A canvas on a descendant of another canvas is drawn as a part of that, unless it has an
/// order of its own.
class Canvas final : public Renderer {
public:
    using Needs = Components<RectTransform>;

    /// Makes the canvas fill what this camera sees, `distance` units of the world in front of it. With null the canvas
    /// is drawn over everything, and one unit of the world is one pixel.
    void SetCamera(Camera* value, float distance = 100);
    /// Returns the camera of the outermost canvas.
    Camera* GetCamera() const;

    /// Sets the size of the canvas in its own units, whatever the size of the screen. As proportions differ, only one
    /// side can be exact: the width if `newMatch` is 0, the height if it is 1, and a compromise in between.
    void SetReferenceSize(Base::Vector2 value, float newMatch);
    Base::Vector2 ReferenceSize() const { return referenceSize; }
    float Match() const { return match; }
    /// Pixels of the screen in one unit of the canvas.
    float PixelsPerUnit() const { return pixelsPerUnit; }

    /// True: the canvas keeps its place and size in the world, and is seen by all cameras.
    void SetStandsInWorld(bool value) { standsInWorld = value; }

    /// For a canvas below another one: draws it separately, with its own layer and this order.
    void SetOwnOrder(int order);
    void ResetOwnOrder() { SetHasOwnOrder(false); }
    bool HasOwnOrder() const { return hasOwnOrder; }

    /// Returns the next canvas above, or null.
    Canvas* Outer() const;
    Canvas& Outermost() const;
    /// True if this canvas and all canvases above it are enabled.
    bool IsShown() const;
    /// True if the canvas is drawn separately, not as a part of the one above.
    bool StandsAlone() const { return hasOwnOrder || !Outer(); }

    /// Updates size and position for the camera and the screen. Happens anyway before each frame is drawn.
    void Fit();

    /// Appends the graphics that take touches at a point of the screen, topmost first.
    void FindHits(Base::Vector2 screenPoint, std::vector<Hit>& hits);

    void Draw(Painter& painter) override;
    bool IsSeenBy(const Camera* camera) const override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override { Fit(); }

private:
    static constexpr int None = -1;

    void SetHasOwnOrder(bool value);

    struct Item {
        Graphic* graphic;
        Canvas* canvas;  // the nearest one on or above the graphic's object
        int group, mask; // the nearest ones that contain the graphic: indices in `groups` and `masks`, or None
        bool isDrawn;    // false: the graphic only takes touches
    };
    struct Group {
        CanvasGroup* group;
        int outer;   // index of the next group above, or None
        float alpha; // in combination with the groups above
    };
    struct MaskNode {
        Mask* mask;
        int outer;            // index of the next mask above, or None
        bool isDrawn = false; // false for a mask that would hide nothing now
    };

    /// Lists the graphics again if the scene has changed since the last call.
    void Refresh();
    void Collect(SceneObject& object, Canvas& canvas, int group, int mask);
    int AddGroup(const SceneObject& object, int outer);
    void ChangeMask(Painter& painter, int from, int to);
    /// Returns the area of the world in which graphics below a mask can be visible; empty = everywhere.
    std::optional<Base::Rect> VisibleAreaOf(int mask) const;
    bool TakesTouch(const Item& item, Base::Vector2 screenPoint) const;

    Ref<Camera> camera;
    float distance = 100;
    Base::Vector2 referenceSize;
    float match = 0, pixelsPerUnit = 1;
    bool standsInWorld = false, hasOwnOrder = false;

    std::uint64_t listedVersion = 0; // Scenes::Version() when the lists below were made
    std::vector<Item> items;
    std::vector<Group> groups;
    std::vector<MaskNode> masks;
};

/// Lets the graphics of its canvas take touches. Without an enabled HitTester, touches go through the canvas.
class HitTester final : public Component {
public:
    using Needs = Components<Canvas>;

    /// Appends what takes touches at a point of the screen on all canvases, topmost first.
    static void FindHits(Base::Vector2 screenPoint, std::vector<Hit>& hits);
};

} // namespace Engine
