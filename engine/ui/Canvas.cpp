/*
 * Fits canvases to their view, draws their graphics and finds what lies under a touch. Refresh()
 * flattens the objects below a canvas into lists of items, groups and masks, which Draw() and
 * FindHits() share until the version of the scenes changes. Items stand from back to front, so
 * drawing goes forwards and the search for hits backwards. Groups and masks refer to the one
 * around them by index, and that one always has the lower index. HitTester::FindHits() sorts the
 * canvases themselves before it asks each for its hits.
 */
#include "engine/ui/Canvas.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/input/PointerEvent.h"
#include "engine/input/ScreenPoint.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <tuple>

namespace Engine {

using Base::Vector2;
using Base::Vector3;

namespace {

/// Like Get(), but also finds the components of a destroyed object, since that is drawn until the end of the frame.
template <class T>
T* FindPart(const SceneObject& object) {
    // The two states must be equal: a living object yields only living components, so one that was
    // removed from it is not found, while a destroyed object yields its destroyed ones.
    for (auto& component : object.AllComponents())
        if (component->IsDestroyed() == object.IsDestroyed())
            if (T* found = component->Class().template Cast<T>(component.get())) return found;
    return nullptr;
}

template <class T>
T* FindEnabledPart(const SceneObject& object) {
    // Looks at the first match only; if that is disabled, a second one of the same type is not
    // tried.
    T* found = FindPart<T>(object);
    return found && found->IsEnabled() ? found : nullptr;
}

} // namespace

// --- settings

void Canvas::SetCamera(Camera* value, float newDistance) {
    camera = value;
    distance = newDistance;
    Fit();
}

Camera* Canvas::GetCamera() const { return Outermost().camera.Get(); }

void Canvas::SetReferenceSize(Vector2 value, float newMatch) {
    referenceSize = value;
    match = newMatch;
    Fit();
}

void Canvas::SetOwnOrder(int order) {
    SetOrder(order);
    SetHasOwnOrder(true);
}

void Canvas::SetHasOwnOrder(bool value) {
    // An inner canvas with its own order is left out of the list of the canvas around it, so a
    // change must make Refresh() list everything again.
    if (std::exchange(hasOwnOrder, value) != value) Object().StructureChanged();
}

void Canvas::FieldsChanged() {
    Object().StructureChanged();
    Fit();
}

void Canvas::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, camera, distance, referenceSize, match, standsInWorld, hasOwnOrder);
}

// Finds the nearest canvas above, even a disabled one, which lets IsShown() hide everything inside
// it.
Canvas* Canvas::Outer() const {
    for (const SceneObject* object = Object().Parent(); object; object = object->Parent())
        if (auto* found = FindPart<Canvas>(*object)) return found;
    return nullptr;
}

Canvas& Canvas::Outermost() const {
    const Canvas* canvas = this;
    while (const Canvas* outer = canvas->Outer()) canvas = outer;
    return const_cast<Canvas&>(*canvas);
}

bool Canvas::IsShown() const {
    if (IsDestroyed() && !Object().IsDestroyed()) return false; // then its graphics belong to the canvas above
    for (const Canvas* canvas = this; canvas; canvas = canvas->Outer())
        if (!canvas->IsEnabled()) return false;
    return true;
}

void Canvas::Fit() {
    if (!Object().GetScene()) return;
    App().ui.KeepFitted(*this);
    // Only an outermost canvas that doesn't stand in the world is fitted; the others keep the size
    // and place they have.
    if (standsInWorld || Outer()) return;
    const View view = ViewOf(camera.Get());
    const Vector2 pixels = view.pixels.Size();
    if (pixels.x <= 0 || pixels.y <= 0) return;
    pixelsPerUnit = 1;
    // Pixels of 1000 x 4000 and a reference of 500 x 1000 give the ratios 2 and 4: a match of 0
    // takes 2, 1 takes 4, and 0.5 about 2.83. Without a reference size, a unit is a pixel.
    if (referenceSize.x > 0 && referenceSize.y > 0)
        // A logarithmic mix: halfway, one side is as much too large as the other one is too small.
        pixelsPerUnit = std::pow(pixels.x / referenceSize.x, 1 - match) * std::pow(pixels.y / referenceSize.y, match);

    SceneObject& object = Object();
    object.Rectangle()->SetSize(pixels / pixelsPerUnit);
    const float depth = camera ? distance : 0;
    // In a perspective view halfHeight counts for a distance of 1, so the visible height grows
    // with the depth; in an orthographic one it is the same everywhere.
    const float heightInWorld = 2 * view.halfHeight * (view.orthographic ? 1 : depth);
    object.SetPosition(view.position + view.rotation * Vector3(0, 0, depth));
    object.SetRotation(view.rotation);
    const Vector3 outer = object.Parent() ? object.Parent()->Scale() : Vector3::One;
    // Makes the canvas exactly as high as the view. With 10 world units, 2000 pixels and 2 pixels
    // per unit, it is 1000 units high and the scale is 0.01. The parent's scale is then divided
    // out, as only the local scale can be set.
    const float scale = heightInWorld * pixelsPerUnit / pixels.y;
    object.SetLocalScale(Base::DivideOrZero(Vector3::One * scale, outer));
}

// --- what there is to draw

void Canvas::Refresh() {
    const auto version = Object().GetScene()->scenes.Version();
    if (std::exchange(listedVersion, version) == version) return;
    items.clear();
    groups.clear();
    masks.clear();
    std::vector<const SceneObject*> above;
    for (const SceneObject* object = Object().Parent(); object; object = object->Parent()) above.push_back(object);
    int group = None;
    // Groups above the canvas count as well, even for one with its own order. They are added from
    // the outermost inwards, so that each finds its outer group already listed. Masks above are
    // not taken over: Collect() starts with None.
    for (auto object = above.rbegin(); object != above.rend(); ++object) group = AddGroup(**object, group);
    Collect(Object(), *this, group, None);
}

int Canvas::AddGroup(const SceneObject& object, int outer) {
    auto* group = FindEnabledPart<CanvasGroup>(object);
    if (!group) return outer;
    groups.push_back({group, outer, 1});
    return static_cast<int>(groups.size()) - 1;
}

void Canvas::Collect(SceneObject& object, Canvas& nearest, int group, int mask) {
    if (!object.IsActive()) return;
    Canvas* canvas = &nearest;
    if (auto* inner = FindPart<Canvas>(object); inner && inner != this) {
        // Skips the whole branch: a disabled canvas shows nothing, and one with its own order is
        // drawn and searched separately.
        if (!inner->IsEnabled() || inner->hasOwnOrder) return;
        canvas = inner;
    }
    group = AddGroup(object, group);
    auto* ownMask = FindEnabledPart<Mask>(object);
    auto* graphic = FindEnabledPart<Graphic>(object);
    if (graphic) {
        const bool isDrawn = !ownMask || ownMask->showsGraphic;
        // The item gets the mask around the object, not the object's own, which applies to the
        // children only. A mask's graphic that isn't shown is still listed, because it can take
        // touches.
        items.push_back({.graphic = graphic, .canvas = canvas, .group = group, .mask = mask, .isDrawn = isDrawn});
    }
    if (ownMask) {
        masks.push_back({ownMask, mask});
        mask = static_cast<int>(masks.size()) - 1;
    }
    // Children follow their parent, and later siblings follow earlier ones, so they are drawn over
    // them.
    for (auto& child : object.Children()) Collect(*child, *canvas, group, mask);
}

// --- drawing

bool Canvas::IsSeenBy(const Camera* viewer) const {
    if (!IsShown() || !StandsAlone()) return false;
    const Canvas& outermost = Outermost();
    // A canvas in the world is seen by cameras but not without one; any other is seen only by the
    // camera of its outermost canvas, where null stands for drawing without a camera.
    if (outermost.standsInWorld ? !viewer : viewer != outermost.camera.Get()) return false;
    return !viewer || viewer->Sees(Object().Layer());
}

void Canvas::Draw(Painter& painter) {
    Refresh();
    // One pass is enough, since outer groups come first: 0.5 inside 0.5 gives 0.25. Alpha() is
    // read at each drawing, as the list may be older than its value.
    for (Group& group : groups) {
        const float outer = group.outer == None ? 1 : groups[static_cast<std::size_t>(group.outer)].alpha;
        group.alpha = group.group->Alpha() * outer;
    }
    int mask = None;
    std::optional<Base::Rect> visibleArea;
    for (const Item& item : items) {
        const float alpha = item.group == None ? 1 : groups[static_cast<std::size_t>(item.group)].alpha;
        // Skipped before the mask is changed, so that masks around nothing visible are not drawn
        // for it.
        if (alpha <= 0 || !item.isDrawn) continue;
        if (item.mask != mask) visibleArea = VisibleAreaOf(item.mask);
        ChangeMask(painter, std::exchange(mask, item.mask), item.mask);
        Guarded("the picture of", item.graphic->Object().Name(), [&] {
            item.graphic->Draw(painter, {1, 1, 1, alpha}, visibleArea);
        });
    }
    ChangeMask(painter, mask, None);
}

/// Returns true for a rectangle around everything that the view shows. Tabs and lists often have such masks.
static bool HidesNothing(const Mask& mask, const View& view) {
    // A graphic may give the mask another shape than its rectangle, so the corners would prove
    // nothing.
    if (mask.isInverted || !view.orthographic || FindEnabledPart<Graphic>(mask.Object())) return false;
    constexpr float tolerance = 1e-4f;                                  // in parts of the screen
    constexpr Vector2 viewCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}}; // in the order of WorldCorners()
    const auto corners = mask.Object().Rectangle()->WorldCorners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector3 corner = view.WorldToViewport(corners[i]);
        // Each corner must lie on or beyond its own corner of the screen. At a width of 2000
        // pixels, the tolerance is 0.2 pixels.
        if (viewCorners[i].x > 0 ? corner.x < 1 - tolerance : corner.x > tolerance) return false;
        if (viewCorners[i].y > 0 ? corner.y < 1 - tolerance : corner.y > tolerance) return false;
    }
    return true;
}

// Moves from one mask to another by way of the masks they share, leaving those in place. If masks
// 1 and 2 both lie in 0, going from 1 to 2 pops 1, stops at 0 and pushes 2. The comparison relies
// on None being lower than every index.
void Canvas::ChangeMask(Painter& painter, int from, int to) {
    if (from == to) return;
    // A mask has a higher number than the masks around it.
    if (from > to) {
        const MaskNode& node = masks[static_cast<std::size_t>(from)];
        // Uses what was decided at the push, so that pushes and pops stay paired.
        if (node.isDrawn) painter.PopMask();
        ChangeMask(painter, node.outer, to);
    } else {
        MaskNode& node = masks[static_cast<std::size_t>(to)];
        // The outer masks must be in place before this one is pushed.
        ChangeMask(painter, from, node.outer);
        node.isDrawn = !HidesNothing(*node.mask, painter.view);
        if (!node.isDrawn) return;
        painter.PushMask([&] { node.mask->DrawShape(painter); },
                         node.mask->isInverted ? MaskSide::Outside : MaskSide::Inside);
    }
}

// Returns the box around the corners of this mask alone, in world x and y; a rotated mask gets a
// larger box than its shape. Empty means no limit, as for an inverted mask, which shows what is
// outside.
std::optional<Base::Rect> Canvas::VisibleAreaOf(int mask) const {
    const Mask* maskPart = mask == None ? nullptr : masks[static_cast<std::size_t>(mask)].mask;
    if (!maskPart || maskPart->isInverted) return {};
    const auto corners = maskPart->Object().Rectangle()->WorldCorners();
    const auto [left, right] = std::ranges::minmax(corners, {}, &Vector3::x);
    const auto [lower, upper] = std::ranges::minmax(corners, {}, &Vector3::y);
    return Base::Rect{left.x, lower.y, right.x - left.x, upper.y - lower.y};
}

// --- touches

bool Canvas::TakesTouch(const Item& item, Vector2 screenPoint) const {
    // Asks the item's nearest canvas, so an inner canvas without an enabled hit tester takes no
    // touches even if the outer one does.
    const auto* tester = item.canvas->Object().Get<HitTester>();
    if (!tester || !tester->IsEnabled()) return false;
    for (int i = item.group; i != None; i = groups[static_cast<std::size_t>(i)].outer)
        if (!groups[static_cast<std::size_t>(i)].group->takesTouches) return false;
    for (int i = item.mask; i != None; i = masks[static_cast<std::size_t>(i)].outer)
        if (!masks[static_cast<std::size_t>(i)].mask->LetsThrough(screenPoint)) return false;
    return true;
}

void Canvas::FindHits(Vector2 screenPoint, std::vector<Hit>& hits) {
    Refresh();
    Camera* viewer = GetCamera();
    const View view = ViewOnScreen(viewer).value_or(ViewOf(viewer));
    const Ray ray = view.ScreenRay(screenPoint);
    // Goes from front to back, so the hits are added in that order. Alpha and isDrawn don't matter
    // here: an invisible graphic can be hit.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        Graphic& graphic = *item->graphic;
        SceneObject& object = graphic.Object();
        // Destroyed graphics may still be listed and drawn, but must not be touched any more.
        if (!graphic.takesTouches || graphic.IsDestroyed()) continue;
        const auto found = FindOnPlane(object, ray);
        if (!found || !object.Rectangle()->OwnRect().Contains(found->local) || !graphic.IsAt(found->local)) continue;
        if (!TakesTouch(*item, screenPoint)) continue;
        hits.push_back({.object = &object,
                        .tester = item->canvas->Object().Get<HitTester>(),
                        .camera = viewer,
                        .distance = view.DepthOf(found->world),
                        .point = found->world,
                        .position = screenPoint});
    }
}

void HitTester::FindHits(Vector2 screenPoint, std::vector<Hit>& hits) {
    struct Entry {
        Canvas* canvas;
        // Compared from left to right: canvases without a camera come first, then camera depth,
        // layer, order and nearness. The depth is negated for the last, so 5 away (-5) comes
        // before 10 away (-10).
        std::tuple<bool, float, int, int, float> sortKey; // the larger, the nearer to the player
    };
    std::vector<Entry> entries;
    for (Canvas* canvas : App().ui.Canvases()) {
        const Camera* camera = canvas->GetCamera();
        if (canvas->IsDestroyed() || !canvas->IsSeenBy(camera)) continue;
        const auto view = ViewOnScreen(camera);
        // Leaves out cameras that have no view on the screen, are not live or don't cover the
        // point.
        if (!view || (camera && (!camera->IsLive() || !view->pixels.Contains(screenPoint)))) continue;
        const float nearness = camera ? -view->DepthOf(canvas->SortingPoint()) : 0;
        entries.push_back(
            {canvas,
             {!camera, camera ? camera->depth : 0, static_cast<int>(canvas->Layer()), canvas->Order(), nearness}});
    }
    std::reverse(entries.begin(), entries.end()); // later canvases of the scene are in front
    // Must be stable to keep the reversed order where keys are equal: of A and then B with the
    // same key, B is asked first.
    std::stable_sort(entries.begin(), entries.end(),
                     [](const Entry& a, const Entry& b) { return a.sortKey > b.sortKey; });
    for (const Entry& entry : entries) entry.canvas->FindHits(screenPoint, hits);
}

} // namespace Engine
