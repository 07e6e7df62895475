#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <limits>
#include <vector>

namespace Engine {
class RectTransform;
class ScrollView;
} // namespace Engine

namespace Dodi {

/// An item of a long list that costs something by being there.
class IHiddableScrollItem {
public:
    virtual ~IHiddableScrollItem() = default;
    virtual void OnBecameVisible() = 0;
    virtual void OnBecameInvisible() = 0;
    virtual Engine::RectTransform& RectTransform() const = 0;
};

/// Its content is there only near what is seen.
class HiddableScrollItem final : public Engine::Component, public IHiddableScrollItem {
public:
    void OnBecameVisible() override;
    void OnBecameInvisible() override;
    Engine::RectTransform& RectTransform() const override { return *rootRect; }
    void Describe(Base::Fields& f) override { FIELDS(f, content, rootRect); }

private:
    Engine::Ref<Engine::SceneObject> content;
    Engine::Ref<Engine::RectTransform> rootRect;
};

/// Beside a scroll view: tells the items below it when they come near what is seen, and when they have left it.
class AdaptiveVisibilityScroller final : public Engine::Component {
public:
    void AddItem(IHiddableScrollItem& item) { hiddableScrollItems.emplace_back(&item); }
    /// Counts anew once the list has moved far enough, or in any case.
    void Refresh(bool force);
    void EnableAll_Debug() const;
    void Describe(Base::Fields& f) override { FIELDS(f, DistanceToRecalcVisibility, DistanceMarginForLoad, useUpdate); }

protected:
    void Created() override;
    void Update() override {
        if (useUpdate) Refresh(false);
    }

private:
    float DistanceToRecalcVisibility = 400, DistanceMarginForLoad = 600; // units of the list, above and below
    bool useUpdate = false;                                              // also without a drag
    float lastPos = std::numeric_limits<float>::infinity();
    Engine::Ref<Engine::ScrollView> scrollRect;
    std::vector<Engine::Ref<IHiddableScrollItem>> hiddableScrollItems; // rows come and go
    Base::Connection scrolling;
};

} // namespace Dodi
