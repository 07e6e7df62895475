#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Skeleton.h"

namespace Dodi {

/// Base of the pictures of a room object; sets their sorting order. This is 100 times the order of the slot, plus 10 or
/// 20 while the object appears, is selected or disappears. Parts of the object differ by single steps.
class VisualComponent : public Engine::Component {
public:
    static constexpr int SortingOrderOffsetMultiplier = 100;

    /// Whether each part lies behind the previous one, and not in front of it.
    bool isViceVersaSortingOrder = false;
    /// Replaces the sorting order of the slot; -1 = not set.
    int overrideSortingOrder = -1;

    void SetSortingOrder(int order);
    void LocalOrderToDefault() { SetLocalOrder(0); }
    void LocalOrderToMiddle() { SetLocalOrder(1); }
    void LocalOrderToFront() { SetLocalOrder(2); }
    void SetAbsoluteOrder(int order);
    int SortingOrder() const { return sortingOrder; }

    /// Returns null for objects that stand still.
    virtual Engine::Skeleton* GetSkeleton() const { return nullptr; }
    virtual void UpdateSortingOrder() = 0;

    void Describe(Base::Fields& f) override;

protected:
    /// Fills the list with all visuals below this object, unless the template has listed some.
    template <class Visual>
    void FindParts(std::vector<Engine::Ref<Visual>>& subRenderers) const {
        if (!subRenderers.empty()) return;
        for (auto* part : Object().template GetAllBelow<Visual>(Engine::Inactive::Too))
            if (part != this) subRenderers.emplace_back(part);
    }
    template <class Visual>
    void UpdateRenderersSortingOrder(const std::vector<Engine::Ref<Visual>>& subRenderers) {
        int order = sortingOrder;
        for (const auto& part : subRenderers) {
            order += isViceVersaSortingOrder ? -1 : 1;
            if (part) part->SetAbsoluteOrder(order);
        }
    }

private:
    void SetLocalOrder(int order);

    int sortingOrder = 0;
};

/// Still picture with its shadows, reflections and lights. If the template sets no `primary`, all of them are found
/// among the direct children by their names: "primary", "shadow", "reflection", "light", "maskedReflection".
class CompositeVisualComponent final : public VisualComponent {
public:
    Engine::Ref<Engine::SpriteRenderer> primary, maskedReflection;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> shadows, reflections, lights;
    std::vector<Engine::Ref<CompositeVisualComponent>> subRenderers;
    bool isLightsBehind = false;

    void UpdateSortingOrder() override;
    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override;
};

/// Pictures that are animated by a Skeleton. They need a SortingGroup on the same object to be sorted as one.
class AnimatedVisualComponent : public VisualComponent {
public:
    std::vector<Engine::Ref<AnimatedVisualComponent>> subRenderers;
    /// Whether the pictures are only visible inside of sprite masks.
    bool maskInteraction = false;
    /// Pixels with a lower alpha are not drawn if `maskInteraction` is set.
    float maskCutoff = 0.01f;

    Engine::Skeleton* GetSkeleton() const override { return Object().Get<Engine::Skeleton>(); }
    /// Shows or hides the pictures. The object stays active.
    void SetVisible(bool visible);

    void UpdateSortingOrder() override;
    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override { FindParts(subRenderers); }
    void Created() override;
    void Enabled() override;
    /// Prefix for log messages.
    virtual const char* Title() const { return ""; }
};

} // namespace Dodi
