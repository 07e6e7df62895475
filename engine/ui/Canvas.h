#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/ui/RectTransform.h"

#include <vector>

namespace Engine {

class CanvasGroup;
class Graphic;
class Mask;
struct Hit;

/// Draws the graphics on and below its object, in the order of the tree, as one thing among all that a camera sees. A
/// canvas below another one is a part of it, unless it has an order of its own.
class Canvas final : public Renderer {
public:
    using Needs = Components<RectTransform>;

    /// The canvas fills what this camera sees, so many units in front of it. Without a camera it lies over everything,
    /// and a unit of the world is a pixel.
    void SetCamera(Camera* value, float distance = 100);
    /// That of the outermost canvas.
    Camera* GetCamera() const;

    /// The size in its own units, whatever the screen's. The match is 0 when the width is to be right, 1 for the
    /// height.
    void SetReferenceSize(Base::Vector2 value, float newMatch);
    Base::Vector2 ReferenceSize() const { return referenceSize; }
    float Match() const { return match; }
    /// Pixels in a unit of the canvas.
    float PixelsPerUnit() const { return pixelsPerUnit; }

    /// Leaves the rectangle where it stands in the world, for all cameras to see.
    void SetStandsInWorld(bool value) { standsInWorld = value; }

    /// For a canvas below another one: takes it out of the order of the tree and gives it its own layer and order.
    void SetOwnOrder(int order);
    void ResetOwnOrder() { SetHasOwnOrder(false); }
    bool HasOwnOrder() const { return hasOwnOrder; }

    /// The next one above, or none.
    Canvas* Outer() const;
    Canvas& Outermost() const;
    /// Enabled, as are all canvases above.
    bool IsShown() const;
    /// Is drawn by itself, not as a part of the canvas above.
    bool StandsAlone() const { return hasOwnOrder || !Outer(); }

    /// Takes the size and the place that the camera and the screen ask for at this moment.
    void Fit();

    /// What takes touches at a point of the screen, topmost first.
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
        Canvas* canvas; // the nearest one
        int group, mask;
        bool isDrawn; // else it only takes touches
    };
    struct Group {
        CanvasGroup* group;
        int outer;
        float alpha;
    };
    struct MaskNode {
        Mask* mask;
        int outer;
    };

    /// Lists what there is to draw, when the scene has changed since the last time.
    void Refresh();
    void Collect(SceneObject& object, Canvas& canvas, int group, int mask);
    int AddGroup(const SceneObject& object, int outer);
    void ChangeMask(Painter& painter, int from, int to) const;
    /// Where things below a mask may be seen; nothing for everywhere.
    std::optional<Base::Rect> KeptBy(int mask) const;
    bool TakesTouch(const Item& item, Base::Vector2 screenPoint) const;

    Ref<Camera> camera;
    float distance = 100;
    Base::Vector2 referenceSize;
    float match = 0, pixelsPerUnit = 1;
    bool standsInWorld = false, hasOwnOrder = false;

    std::uint64_t listedAt = 0;
    std::vector<Item> items;
    std::vector<Group> groups;
    std::vector<MaskNode> masks;
};

/// Lets the touches of a canvas reach the graphics that are drawn on it. Without a live one they go through.
class HitTester final : public Component {
public:
    using Needs = Components<Canvas>;

    /// What takes touches on all canvases at a point of the screen, topmost first.
    static void FindHits(Base::Vector2 screenPoint, std::vector<Hit>& hits);
};

} // namespace Engine
