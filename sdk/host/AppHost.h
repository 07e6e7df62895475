#pragma once

#include "base/Signal.h"
#include "engine/time/Routine.h"
#include "sdk/host/AppLifecycleDispatcher.h"
#include "sdk/services/EventAggregator.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::Vorrel {

class AppHost;
class StorageService;

/// Extends the application host. All plug-ins of a layer are configured before any of them runs, and a whole layer runs
/// before the next lower one is configured. One that fails by an exception ends the start of the host.
class IAppHostPlugin {
public:
    virtual ~IAppHostPlugin() = default;
    virtual AppHostLayer Layer() const { return AppHostLayer::Application; }
    /// When the plug-in is added.
    virtual void Setup(AppHost&) {}
    virtual Engine::Routine ConfigureAsync(AppHost&) { return {}; }
    virtual Engine::Routine RunAsync(AppHost&) { return {}; }
};

/// An application made of plug-ins, with services and events of its own. It is put together first and then run; from
/// then on it passes the application's launch, pauses and end on to its handlers. The host that runs is the Instance().
class AppHost {
public:
    /// Services and events may be shared with others.
    explicit AppHost(General::ServiceContainer* services = nullptr, General::EventAggregator* events = nullptr);
    AppHost(const AppHost&) = delete;
    ~AppHost();

    /// None when no host runs.
    static AppHost* Instance();

private:
    std::unique_ptr<General::ServiceContainer> ownServices;
    std::unique_ptr<General::EventAggregator> ownEvents;

public:
    General::ServiceContainer& services;
    General::EventAggregator& events;
    AppLifecycleDispatcher lifecycle;
    Base::Signal<> AppLaunch, AppResume, AppPause, AppQuit;

    Vorrel::StorageService& StorageService() { return services.GetRequiredService<Vorrel::StorageService>(); }

    /// One of each class.
    template <class Plugin>
    AppHost& AddPlugin(std::unique_ptr<Plugin> plugin) {
        AddPlugin(Base::TypeKey::Of<Plugin>(), std::move(plugin));
        return *this;
    }
    template <class Plugin>
    Plugin* GetPlugin() const {
        return static_cast<Plugin*>(FindPlugin(Base::TypeKey::Of<Plugin>()));
    }

    /// Configures and runs the plug-ins, then launches the application.
    Engine::RoutineHandle RunAsync();

private:
    struct Plugin {
        Base::TypeKey type;
        std::unique_ptr<IAppHostPlugin> plugin;
    };

    void AddPlugin(Base::TypeKey type, std::unique_ptr<IAppHostPlugin> plugin);
    IAppHostPlugin* FindPlugin(Base::TypeKey type) const;
    Engine::Routine RunPlugins();
    void Launch();
    void Resume();
    void Pause();
    void Quit();

    std::vector<Plugin> plugins; // highest layer first, within a layer as they were added
    bool isLaunched = false, isPaused = true;
    Base::Connections connections;
    Engine::RoutineHandle start;
};

} // namespace Modules::Vorrel
