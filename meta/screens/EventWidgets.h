#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <string>
#include <vector>

namespace Engine {
class ColumnLayout;
}

namespace Dodi {

/// The buttons of events in two columns beside the room. The important ones stand above, and those that are still
/// locked below. When there are too many for the screen, all get smaller.
class MetaEventWidgetContainer final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void Sort(Engine::SceneObject& column) const;
    /// That it needs to fit.
    static float ScaleOf(const Engine::ColumnLayout& column);

    Engine::Ref<Engine::ColumnLayout> left, right;
    std::vector<std::string> order; // names of templates; others come last
};

} // namespace Dodi
