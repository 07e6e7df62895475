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
class ColumnLayout;
} // namespace Engine

namespace Dodi {

class EventWidgetController;

/// What the columns know of a button in them.
struct WidgetContext {
    FeatureMetaWidgetConfig config;
    MetaWidgetState state = MetaWidgetState::Disabled;
    Base::Signal<WidgetContext&> StateChanged;
    bool InDestroy = false;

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

/// The buttons of events in two columns beside the room. The important ones stand above; those that are still
/// locked are half as important. When there are too many for the screen, all get smaller.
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
        for (const auto* column : {&left, &right, &top})
            for (const auto& one : column->widgets)
                if (T* found = one && one->WidgetContext.config.Id == id ? dynamic_cast<T*>(one.Get()) : nullptr)
                    return found;
        return nullptr;
    }
    /// The one that a link leads to, as far as it is to be seen.
    EventWidgetController* FindLinked(std::string_view link) const;
    void DisposeWidget(EventWidgetController& widget, bool fromOnDestroy = false);
    /// In which column it stands; none when the object is no button of ours.
    std::optional<MetaWidgetAlignment> TryGetWidgetAlignment(const Engine::SceneObject& instance) const;

    void Describe(Base::Fields& f) override;

protected:
    void Update() override { RefreshLayouts(); }

private:
    struct Column {
        Engine::Ref<Engine::SceneObject> place;
        std::vector<Engine::Ref<EventWidgetController>> widgets; // from above
    };
    EventWidgetController* Make(const FeatureMetaWidgetConfig& config, MetaWidgetState state, std::string_view type);
    static void ReportType(std::string_view type);
    static void ReportTwins(const FeatureMetaWidgetConfig& first, const FeatureMetaWidgetConfig& second);
    Column& ColumnOf(const FeatureMetaWidgetConfig& config);
    static void SortWidgets(Column& column);
    void RefreshLayouts() const;
    /// That it needs to fit.
    float ScaleOf(const Engine::ColumnLayout& layout) const;

    Column left, right, top;
    float spacing = 0; // above the columns, as long as they do not need that room
};

} // namespace Dodi
