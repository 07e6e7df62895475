#pragma once

#include "engine/scene/Component.h"

namespace Dodi {

/// Below a window: what several features offer there. Each offer is shown for a while.
class OfferStrip final : public Engine::Component {
public:
    void Clear() const;
    /// `fill` may put something on it; a page without anything goes.
    void AddPage(const std::function<void(Engine::SceneObject& page)>& fill) const;

protected:
    void Update() override;

private:
    float time = 0; // seconds that the page is shown
};

} // namespace Dodi
