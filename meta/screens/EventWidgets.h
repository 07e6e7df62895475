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

/// Config and state of a feature's button beside the room.
struct WidgetContext {
    FeatureMetaWidgetConfig config;
    MetaWidgetState state = MetaWidgetState::Disabled;
    Base::Signal<WidgetContext&> StateChanged;
    bool InDestroy = false;
    bool IsLocked = false; // true until the feature is unlocked, even before it is announced

    /// Decides about the order of the buttons. Locked features count half.
    std::int64_t Priority() const { return std::int64_t{config.Priority} * static_cast<int>(state); }
    void SetState(MetaWidgetState newState);
};

/// Button of a feature beside the room.
class EventWidgetController : public Engine::Component {
public:
    Base::Signal<EventWidgetController&> Clicked;
    Dodi::WidgetContext WidgetContext;
    UiSoundManagerWrapper Sounds; // sounds of the button; they stop when it is hidden

    virtual void UpdateVisibleState(bool isVisible, bool isLockedState);
    void Dispose();
    /// Stops the idle animation while rewards fly to the button.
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

/// Buttons of features: two columns beside the room, and one place above it. Buttons with a high priority are at the
/// top; that of locked features counts half.
class MetaEventWidgetContainer final : public Engine::Component {
public:
    /// Passes the button with this id to `onCreated`, before this call returns, and creates it if necessary.
    /// `onCreated` gets null if the button has another class, and isn't called if the template is missing.
    template <class T>
    void AddWidgetAsync(const FeatureMetaWidgetConfig& config, const std::function<void(T*)>& onCreated,
                        MetaWidgetState initialState = MetaWidgetState::Disabled) {
        T* widget = FindWidget<T>(config.Id);
        if (!widget) {
            EventWidgetController* created = CreateWidget(config, initialState, Base::TypeName<T>());
            if (!created) return;
            widget = dynamic_cast<T*>(created);
            if (!widget) ReportType(Base::TypeName<T>());
        } else {
            Engine::Log::Warning(Base::Format("Widget {0} already exist", Base::TypeName<T>()));
            if (widget->WidgetContext.config.Prefab != config.Prefab)
                ReportDuplicateId(widget->WidgetContext.config, config);
        }
        onCreated(widget);
    }
    /// Returns null if there is no button with this id and class.
    template <class T = EventWidgetController>
    T* FindWidget(std::string_view id) const {
        for (const auto& widget : widgets)
            if (T* found = widget && widget->WidgetContext.config.Id == id ? dynamic_cast<T*>(widget.Get()) : nullptr)
                return found;
        return nullptr;
    }
    /// Returns the button whose config names this link, or null.
    EventWidgetController* FindLinked(std::string_view link) const;
    void DisposeWidget(EventWidgetController& widget, bool fromOnDestroy = false);
    /// Returns the side on which a button stands; nullopt if the object is no button of this container.
    std::optional<MetaWidgetAlignment> TryGetWidgetAlignment(const Engine::SceneObject& instance) const;

    /// Sorts the buttons by priority, and scales the columns so that they fit.
    void RefreshLayouts();
    /// Calls RefreshLayouts() once in the next frame, however often it is requested.
    void RequestDelayedRefreshLayouts() { isRefreshRequested = true; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    EventWidgetController* CreateWidget(const FeatureMetaWidgetConfig& config, MetaWidgetState state,
                                        std::string_view type);
    static void ReportType(std::string_view type);
    static void ReportDuplicateId(const FeatureMetaWidgetConfig& first, const FeatureMetaWidgetConfig& second);
    Engine::SceneObject& SideOf(const FeatureMetaWidgetConfig& config) const;
    void FitColumns() const;

    Engine::Ref<Engine::SceneObject> left, right, top;
    float gap = 0;                                           // distance above the columns; 0 is used if they don't fit
    std::vector<Engine::Ref<EventWidgetController>> widgets; // sorted by priority
    bool isRefreshRequested = false;
};

} // namespace Dodi
