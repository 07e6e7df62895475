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

/// Item of a long list that needs resources, and should only be active near the visible part.
class IHiddableScrollItem {
public:
    virtual ~IHiddableScrollItem() = default;
    virtual void OnBecameVisible() = 0;
    virtual void OnBecameInvisible() = 0;
    virtual Engine::RectTransform& RectTransform() const = 0;
};

/// List item whose content is only active near the visible part of the list.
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

/// Component of a scroll view. Calls OnBecameVisible() of the items below it that are near the visible part, and
/// OnBecameInvisible() of the others.
class AdaptiveVisibilityScroller final : public Engine::Component {
public:
    void AddItem(IHiddableScrollItem& item) { hiddableScrollItems.emplace_back(&item); }
    /// Updates all items if the list has moved far enough, or if `force`.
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
    bool useUpdate = false; // checks in each frame, and not only when the list scrolls
    float lastPos = std::numeric_limits<float>::infinity();
    Engine::Ref<Engine::ScrollView> scrollRect;
    std::vector<Engine::Ref<IHiddableScrollItem>> hiddableScrollItems; // items may be destroyed
    Base::Connection scrolling;
};

} // namespace Dodi
