#pragma once

#include "app/features/MetaWidget.h"
#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "widgets/UiSoundManagerWrapper.h"

#include <functional>
#include <optional>
#include <vector>

namespace Engine {
class Animator;
class Button;
} // namespace Engine

namespace Dodi {

class EventWidgetController;

/// What the walls know of a button on them.
struct WidgetContext {
    FeatureMetaWidgetConfig config;
    MetaWidgetState state = MetaWidgetState::Disabled;
    Base::Signal<WidgetContext&> StateChanged;
    bool InDestroy = false;
    bool IsLocked = false; // whether it has been announced yet or not

    /// Locked ones are half as important.
    int Priority() const { return config.Priority * static_cast<int>(state); }
    void SetState(MetaWidgetState newState);
};

/// The button of a feature beside the room.
class EventWidgetController : public Engine::Component {
public:
    Base::Signal<EventWidgetController&> Clicked;
    Dodi::WidgetContext WidgetContext;
    UiSoundManagerWrapper Sounds; // of what it shows; they end when it is hidden

    virtual void UpdateVisibleState(bool isVisible, bool isLockedState);
    void Dispose();
    /// While rewards fly in, it rests.
    virtual void OnPlayDrops();
    virtual void OnEndDrops();
    virtual void PlayMiniPunch(float duration);

    void Describe(Base::Fields& f) override;

protected:
    virtual void OnWidgetClick();
    void Created() override;
    void Disabled() override { Sounds.StopAllPlayingSounds(); }
    void Destroyed() override;

    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> fxIdle;
    Engine::Ref<Engine::Animator> animator;
};

/// The buttons of events, in two columns beside the room and one place above it. The most important stand highest, and
/// those that are still locked are half as important.
class MetaEventWidgetContainer final : public Engine::Component {
public:
    /// Hands over the one that is there already, or a new one, in this call. Without its template nobody is asked.
    template <class T>
    void AddWidgetAsync(const FeatureMetaWidgetConfig& config, const std::function<void(T*)>& onCreated,
                        MetaWidgetState initialState = MetaWidgetState::Disabled) {
        T* widget = FindWidget<T>(config.Id);
        if (!widget) {
            EventWidgetController* made = Make(config, initialState, Base::TypeName<T>());
            if (!made) return;
            widget = dynamic_cast<T*>(made);
            if (!widget) ReportType(Base::TypeName<T>());
        } else {
            Engine::Log::Warning(Base::Format("Widget {0} already exist", Base::TypeName<T>()));
            if (widget->WidgetContext.config.Prefab != config.Prefab) ReportTwins(widget->WidgetContext.config, config);
        }
        onCreated(widget);
    }
    /// Null when there is none of this kind.
    template <class T = EventWidgetController>
    T* FindWidget(std::string_view id) const {
        for (const auto& one : widgets)
            if (T* found = one && one->WidgetContext.config.Id == id ? dynamic_cast<T*>(one.Get()) : nullptr)
                return found;
        return nullptr;
    }
    /// The one that a link leads to.
    EventWidgetController* FindLinked(std::string_view link) const;
    void DisposeWidget(EventWidgetController& widget, bool fromOnDestroy = false);
    /// On which side it stands; none when the object is no button of ours.
    std::optional<MetaWidgetAlignment> TryGetWidgetAlignment(const Engine::SceneObject& instance) const;

    /// Their order, and how large they can be.
    void RefreshLayouts();
    /// Once, with the next frame, however many ask for it.
    void RequestDelayedRefreshLayouts() { isRefreshRequested = true; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    EventWidgetController* Make(const FeatureMetaWidgetConfig& config, MetaWidgetState state, std::string_view type);
    static void ReportType(std::string_view type);
    static void ReportTwins(const FeatureMetaWidgetConfig& first, const FeatureMetaWidgetConfig& second);
    Engine::SceneObject& SideOf(const FeatureMetaWidgetConfig& config) const;
    void FitColumns() const;

    Engine::Ref<Engine::SceneObject> left, right, top;
    float gap = 0;                                           // above the columns, while they have room enough
    std::vector<Engine::Ref<EventWidgetController>> widgets; // the most important first
    bool isRefreshRequested = false;
};

} // namespace Dodi
