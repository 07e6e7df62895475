#include "match3/view/elements/PortalView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/movement/Portal.h"
#include "match3/view/animation/Vectors.h"

#include <algorithm>

namespace Puzzle::Match3 {

void PortalView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, ring, front, shade, shadeOffset, entrance, exit, entranceFront, exitFront, entered, left, entranceIdle,
           exitIdle);
}

Base::Vector2 PortalView::ViewPosition() const { return ring->Object().Position().XY(); }

void PortalView::OnInit() {
    CellObjectView::OnInit();
    constexpr Base::Color colors[] = {{0.35f, 0.9f, 1}, {1, 0.5f, 0.85f}, {1, 0.85f, 0.3f},
                                      {0.6f, 1, 0.45f}, {0.75f, 0.6f, 1}, {1, 0.62f, 0.35f}};
    const auto& portal = static_cast<const IPortalCellObject&>(Observer());
    const auto pair = static_cast<std::size_t>(std::max(std::min(portal.PortalId(), portal.OtherPortalId()), 0) / 2);
    const bool isEntrance = portal.PortalType() == PortalType::Entrance;
    ring->color = front->color = colors[pair % std::size(colors)];
    ring->sprite = isEntrance ? entrance : exit;
    front->sprite = isEntrance ? entranceFront : exitFront;
    entranceIdle->SetActive(isEntrance);
    exitIdle->SetActive(!isEntrance);

    const Direction flow = portal.FlowDirection();
    ring->Object().SetLocalPosition(ToVector(flow) * (isEntrance ? 0.5f : -0.5f));
    const float turn = AngleOf(flow) + 90; // it is drawn for what falls
    ring->Object().SetLocalEuler({0, 0, turn});
    const Direction into = isEntrance ? flow : Reverse(flow);
    ring->flipX = shade->flipX = into == Direction::Up || into == Direction::Right;
    shade->sprite = ring->sprite;
    shade->Object().SetLocalPosition(Base::Quaternion::Euler({0, 0, -turn}) * Base::Vector3(0, -shadeOffset));
    events += portal.ObjectTeleported.Subscribe(
        [this, isEntrance](const ICellObject&) { PlayVFX(isEntrance ? entered : left, &ring->Object()); });
}

} // namespace Puzzle::Match3
