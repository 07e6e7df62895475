/*
 * Sets up one end of a portal in OnInit() and then plays an effect at the ring for each teleported
 * piece. The type picks the sprites and the idle effect. Together with the direction of flow, it
 * also decides at which edge of the cell the ring stands and whether it is mirrored.
 */
#include "match3/view/elements/PortalView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/movement/Portal.h"
#include "match3/view/animation/Vectors.h"

namespace Puzzle::Match3 {

void PortalView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, ring, front, shade, entrance, exit, entranceFront, exitFront, entered, left, entranceIdle, exitIdle);
}

Base::Vector2 PortalView::ViewPosition() const { return ring->Object().Position().XY(); }

void PortalView::OnInit() {
    CellObjectView::OnInit();
    const auto& portal = static_cast<const IPortalCellObject&>(Observer());
    const bool isEntrance = portal.PortalType() == PortalType::Entrance;
    ring->sprite = isEntrance ? entrance : exit;
    front->sprite = isEntrance ? entranceFront : exitFront;
    entranceIdle->SetActive(isEntrance);
    exitIdle->SetActive(!isEntrance);

    const Direction flow = portal.FlowDirection();
    // Pieces leave the entrance cell along the flow and come into the exit cell from the opposite
    // side. With a flow down, the ring is at (0, -0.5) for an entrance and at (0, 0.5) for an
    // exit.
    ring->Object().SetLocalPosition(ToVector(flow) * (isEntrance ? 0.5f : -0.5f));
    const float angle = TurnOf(flow);
    ring->Object().SetLocalEuler({0, 0, angle});
    const Direction into = isEntrance ? flow : Reverse(flow);
    ring->flipX = shade->flipX = into == Direction::Up || into == Direction::Right;
    shade->sprite = ring->sprite;
    // Turning the offset back by the angle of the ring cancels that turn, so the shadow stays
    // below.
    shade->Object().SetLocalPosition(Base::Quaternion::Euler({0, 0, -angle}) * Base::Vector3(0, -0.03f));
    events += portal.ObjectTeleported.Subscribe(
        [this, isEntrance](const ICellObject&) { PlayVFX(isEntrance ? entered : left, &ring->Object()); });
}

} // namespace Puzzle::Match3
