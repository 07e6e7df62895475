#pragma once

#include "app/features/MetaWidget.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <vector>

namespace Engine {
class ColumnLayout;
}

namespace Dodi {

/// The buttons of events in two columns beside the room. The important ones stand above; those that are still
/// locked are half as important. When there are too many for the screen, all get smaller.
class MetaEventWidgetContainer final : public Engine::Component {
public:
    /// The one that is there already, or a new one. Null without its template.
    Engine::SceneObject* AddWidget(const FeatureMetaWidgetConfig& config);
    /// Null when there is none.
    Engine::SceneObject* FindWidget(std::string_view id) const;
    /// The one that a link leads to, as far as it is to be seen.
    Engine::SceneObject* FindLinked(std::string_view link) const;

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    struct Placed {
        Engine::Ref<Engine::SceneObject> widget;
        std::string prefab, id, link;
        int priority;
    };
    void Sort(Engine::SceneObject& column) const;
    /// That it needs to fit.
    static float ScaleOf(const Engine::ColumnLayout& column);

    Engine::Ref<Engine::ColumnLayout> left, right;
    Engine::Ref<Engine::SceneObject> top;
    std::vector<Placed> placed;
};

} // namespace Dodi
