#include "match3/view/board/Fixtures.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/movement/Portal.h"

#include <algorithm>
#include <iterator>

namespace Puzzle::Match3 {

void PortalView::OnChangedCell() {
    constexpr Base::Color colors[] = {{0.35f, 0.9f, 1}, {1, 0.5f, 0.85f}, {1, 0.85f, 0.3f},
                                      {0.6f, 1, 0.45f}, {0.75f, 0.6f, 1}, {1, 0.62f, 0.35f}};
    const auto& portal = static_cast<const IPortalCellObject&>(Observer());
    const auto pair = static_cast<std::size_t>(std::max(std::min(portal.PortalId(), portal.OtherPortalId()), 0) / 2);
    if (auto* sprite = Object().Get<Engine::SpriteRenderer>()) sprite->color = colors[pair % std::size(colors)];

    const CellOffset flow = ToOffset(portal.FlowDirection());
    const float side = portal.PortalType() == PortalType::Entrance ? 0.5f : -0.5f;
    const Base::Vector3 way(static_cast<float>(flow.X), static_cast<float>(flow.Y));
    Object().SetLocalPosition(CellViewPosition() + way * side);
    Object().SetLocalEuler({0, 0, flow.X ? 90.0f : 0});
}

} // namespace Puzzle::Match3
