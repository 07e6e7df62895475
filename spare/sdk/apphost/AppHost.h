#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/services/EventAggregator.h"
#include "spare/sdk/services/ServiceProvider.h"

#include <algorithm>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>
#include <typeinfo>
#include <vector>

// Framework for applications that are assembled from plug-ins. The game does not use it: it has its own start in
// game/.
namespace Modules::Vorrel {

namespace Storage {
class StorageService;
}
class AppHost;
class CommonAppHostBuilder;

/// Combines several exceptions. Its message contains the messages of all of them.
struct AggregateException : std::runtime_error {
    AggregateException(const std::string& message, std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr> InnerExceptions;
};

/// Order in which plug-ins and handlers are called: higher layers first. On pause and quit, handlers are called in
/// reverse order.
enum class AppHostLayer { Application = 0, PreApplication = 10, PostInternal = 90, Internal = 100 };
ENUM_NAMES(AppHostLayer, Application, PreApplication, PostInternal, Internal);

class IAppLifecycleHandler {
public:
    virtual ~IAppLifecycleHandler() = default;
    virtual void OnAppLaunch() {}
    virtual void OnAppResume() {}
    virtual void OnAppPause() {}
    virtual void OnAppQuit() {}
};

/// Calls handlers when the application is launched, paused, resumed and quits. It does not own them. A handler that is
/// added during a call is called from the next time on; one that is removed may be destroyed at once.
class AppLifecycleDispatcher {
public:
    using Action = std::function<void(IAppLifecycleHandler&)>;
    struct Descriptor {
        IAppLifecycleHandler* Handler; // null if it was removed during a call
        AppHostLayer Layer;
        int Order;
    };

    /// Within a layer, handlers with a lower order are called first. Does nothing if the handler was added before.
    void Add(IAppLifecycleHandler& handler, AppHostLayer layer = AppHostLayer::Application, int order = 0);
    void Remove(IAppLifecycleHandler& handler);
    std::optional<Descriptor> TryGetDescriptor(const IAppLifecycleHandler& handler) const;
    bool Contains(const IAppLifecycleHandler& handler) const { return TryGetDescriptor(handler).has_value(); }
    std::size_t Count() const {
        return descriptors.size() -
               static_cast<std::size_t>(std::ranges::count(descriptors, nullptr, &Descriptor::Handler));
    }

    void EnumerateForward(const Action& action);
    void EnumerateBackward(const Action& action);
    /// Continues after an exception, and adds it to `errors`.
    void EnumerateBackwardSafely(const Action& action, std::vector<std::exception_ptr>& errors);

private:
    template <class Visit>
    void Enumerate(Visit visit);

    std::vector<Descriptor> descriptors, toAdd;
    bool isInProgress = false;
};

/// Part of an application that an AppHost configures and starts.
class IAppHostPlugin {
public:
    virtual ~IAppHostPlugin() = default;
    virtual AppHostLayer Layer() const { return AppHostLayer::Application; }
    /// Called when the plug-in is added to the builder.
    virtual void Setup(CommonAppHostBuilder&) {}
    /// First ConfigureAsync() and then RunAsync() is called for all plug-ins of a layer, before the next layer begins.
    virtual Engine::Routine ConfigureAsync(AppHost&) { return {}; }
    virtual Engine::Routine RunAsync(AppHost&) { return {}; }
};

using AppHostPlugins = std::vector<std::shared_ptr<IAppHostPlugin>>;

/// The plug-ins of one layer.
struct AppHostPluginsChunk {
    AppHostLayer Layer;
    AppHostPlugins Plugins;

    /// Returns the plug-in of exactly this class (not of a derived one), or null.
    template <class T>
    T* Get() const {
        for (auto& plugin : Plugins)
            if (const auto& candidate = *plugin; typeid(candidate) == typeid(T)) return static_cast<T*>(plugin.get());
        return nullptr;
    }
};

/// Keeps the plug-ins by layer, at most one of each class.
class AppHostPluginsHub {
public:
    /// Throws if there is a plug-in of the same class already.
    void AddPlugin(std::shared_ptr<IAppHostPlugin> plugin);
    bool RemovePlugin(const IAppHostPlugin& plugin);
    template <class T>
    bool RemovePlugin() {
        const T* const plugin = GetPlugin<T>();
        return plugin && RemovePlugin(*plugin);
    }
    void Clear() { chunks.clear(); }
    template <class T>
    T* GetPlugin() const {
        for (auto& chunk : chunks)
            if (T* const plugin = chunk.template Get<T>()) return plugin;
        return nullptr;
    }
    template <class T>
    bool ContainsPlugin() const {
        return GetPlugin<T>() != nullptr;
    }
    bool ContainsPlugin(const IAppHostPlugin& plugin) const;

    /// Returns null if the layer has no plug-ins.
    const AppHostPluginsChunk* GetChunk(AppHostLayer layer) const;
    bool ContainsChunk(AppHostLayer layer) const { return GetChunk(layer) != nullptr; }
    /// Returns the layers in the order in which they are served.
    const std::vector<AppHostPluginsChunk>& Chunks() const { return chunks; }

private:
    std::vector<AppHostPluginsChunk> chunks;
};

/// Application that consists of plug-ins. Notifies handlers when it is launched, paused, resumed and quits.
class AppHost {
public:
    /// Returns the running host, or null.
    static AppHost* Instance() { return Attached(); }
    /// Throws if another host is active.
    static void AttachAppHost(AppHost* host);
    static void DetachAppHost(const AppHost* host);
    /// Returns a builder that has the storage service already.
    static CommonAppHostBuilder CreateDefault();

    AppHost(std::shared_ptr<General::ServiceProvider> services, std::shared_ptr<General::EventAggregator> events,
            std::shared_ptr<AppLifecycleDispatcher> handlers, std::shared_ptr<AppHostPluginsHub> plugins);
    AppHost(const AppHost&) = delete;
    ~AppHost();

    General::ServiceProvider& ServiceContainer() const { return *services; }
    General::EventAggregator& EventAggregator() const { return *events; }
    Vorrel::AppLifecycleDispatcher& AppLifecycleDispatcher() const { return *handlers; }
    Storage::StorageService& StorageService() const;

    Base::Signal<> AppLaunch, AppResume, AppPause, AppQuit;

    /// Runs the plug-ins and launches the application. If a plug-in fails, the routine fails, and nothing is launched.
    Engine::Routine RunAsync();

    // ProcessAppLaunch() is called at the end of RunAsync(), the others at events of the engine.
    void ProcessAppLaunch();
    void ProcessAppResume();
    void ProcessAppPause();
    /// Notifies all handlers, even if some of them throw. Their exceptions are thrown together at the end.
    void ProcessAppQuit();

    /// Lets a caller wait until a host from BuildAndRunAsync() has started or has failed.
    Engine::RoutineHandle Starting() const { return starting; }
    bool IsLaunched() const { return isLaunched; }

private:
    friend class CommonAppHostBuilder;
    static AppHost*& Attached();
    void EndBehaviour();

    const std::shared_ptr<General::ServiceProvider> services;
    const std::shared_ptr<General::EventAggregator> events;
    const std::shared_ptr<Vorrel::AppLifecycleDispatcher> handlers;
    const std::shared_ptr<AppHostPluginsHub> plugins;
    Engine::Ref<Engine::SceneObject> behaviour; // passes the events of the engine to this host
    Engine::OwnRoutine starting;                // runs the plug-ins, after BuildAndRunAsync()
    bool isLaunched = false;
    bool isPaused = true; // also true before the launch, which ends with the first ProcessAppResume()
};

/// Collects services, handlers and plug-ins, and creates an AppHost with them.
class CommonAppHostBuilder {
public:
    General::ServiceProvider& ServiceContainer() { return *services; }
    General::EventAggregator& EventAggregator() { return *events; }
    // These two throw if the old container or aggregator is in use already.
    CommonAppHostBuilder& SetServiceContainer(std::shared_ptr<General::ServiceProvider> container);
    CommonAppHostBuilder& SetEventAggregator(std::shared_ptr<General::EventAggregator> aggregator);

    CommonAppHostBuilder& AddAppLifecycleHandler(IAppLifecycleHandler& handler);
    CommonAppHostBuilder& AddPlugin(std::shared_ptr<IAppHostPlugin> plugin);
    template <class T>
    T* GetPlugin() const {
        return plugins->GetPlugin<T>();
    }
    std::unique_ptr<AppHost> Build() const;
    /// Returns the host at once; it starts in the background. Exceptions are only logged.
    std::unique_ptr<AppHost> BuildAndRunAsync() const;
    std::unique_ptr<AppHost> BuildAndRunAsync(IAppLifecycleHandler& handler) {
        return AddAppLifecycleHandler(handler).BuildAndRunAsync();
    }

private:
    std::shared_ptr<General::ServiceProvider> services = std::make_shared<General::ServiceProvider>();
    std::shared_ptr<General::EventAggregator> events = std::make_shared<General::EventAggregator>();
    std::shared_ptr<AppLifecycleDispatcher> handlers = std::make_shared<AppLifecycleDispatcher>();
    std::shared_ptr<AppHostPluginsHub> plugins = std::make_shared<AppHostPluginsHub>();
};

} // namespace Modules::Vorrel
