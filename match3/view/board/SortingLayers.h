#pragma once

#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

/// Lets something of the board be drawn among the UI for as long as this is live.
class LayerAutoSetter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, layer, order); }

protected:
    void Enabled() override;
    void LateUpdate() override;
    void Disabled() override;

private:
    void PutIntoUi();

    int layer = 0, order = 0;
    int oldLayer = 0;
    Engine::Ref<Engine::SortingGroup> group;
    Engine::SortingLayer oldSortingLayer{};
    int oldOrder = 0;
};

} // namespace Puzzle::Match3
