#pragma once

#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Skeleton.h"

namespace Dodi {

/// How a room object looks, and what it stands in front of. Its slot says where it belongs (a hundred steps each);
/// while it comes, is chosen or goes it is brought forward by tens, and its parts lie around it by ones.
class VisualComponent : public Engine::Component {
public:
    static constexpr int SortingOrderOffsetMultiplier = 100;

    /// Parts of it count backwards.
    bool isViceVersaSortingOrder = false;
    /// In place of what the slot says; -1: none.
    int overrideSortingOrder = -1;

    void SetSortingOrder(int order);
    void LocalOrderToDefault() { SetLocalOrder(0); }
    void LocalOrderToMiddle() { SetLocalOrder(1); }
    void LocalOrderToFront() { SetLocalOrder(2); }
    void SetAbsoluteOrder(int order);
    int SortingOrder() const { return sortingOrder; }

    /// What moves it; none for things that stand still.
    virtual Engine::Skeleton* GetSkeleton() const { return nullptr; }
    virtual void UpdateSortingOrder() = 0;

    void Describe(Base::Fields& f) override;

protected:
    /// All below it, when the designer has listed none.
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

/// Pictures that stand still, with their shadows and lights. Those right below it need not be listed when their names
/// say what they are: "primary", "shadow", "reflection", "light", "maskedReflection".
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

/// Something that moves. All that is drawn below it needs a SortingGroup to lie together.
class AnimatedVisualComponent : public VisualComponent {
public:
    std::vector<Engine::Ref<AnimatedVisualComponent>> subRenderers;
    /// Its pictures are seen inside of sprite masks only.
    bool maskInteraction = false;
    /// What is less opaque is not drawn there.
    float maskCutoff = 0.01f;

    Engine::Skeleton* GetSkeleton() const override { return Object().Get<Engine::Skeleton>(); }
    /// Hides the picture, not the object.
    void SetVisible(bool visible);

    void UpdateSortingOrder() override;
    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override { FindParts(subRenderers); }
    void Created() override;
    void Enabled() override;
    /// For the log.
    virtual const char* Title() const { return ""; }
};

} // namespace Dodi
