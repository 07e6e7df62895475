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

/// A frame for applications that are put together from plug-ins. The game has its own start, and builds no host.
namespace Modules::Vorrel {

namespace Storage {
class StorageService;
}
class AppHost;
class CommonAppHostBuilder;

/// Several errors in one. Its text has all of theirs.
struct AggregateException : std::runtime_error {
    AggregateException(const std::string& message, std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr> InnerExceptions;
};

/// Higher ones go first.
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

/// Those who want to know that the application begins, rests and ends; they belong to others. Whoever comes while
/// all are being told hears of it the next time, and whoever goes may be destroyed at once.
class AppLifecycleDispatcher {
public:
    using Action = std::function<void(IAppLifecycleHandler&)>;
    struct Descriptor {
        IAppLifecycleHandler* Handler; // null when it has gone while all are being told
        AppHostLayer Layer;
        int Order;
    };

    /// Within a layer the lower order goes first. A handler is added once.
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
    /// Goes on after an error.
    void EnumerateBackwardSafely(const Action& action, std::vector<std::exception_ptr>& errors);

private:
    template <class Visit>
    void Enumerate(Visit visit);

    std::vector<Descriptor> descriptors, toAdd;
    bool isInProgress = false;
};

class IAppHostPlugin {
public:
    virtual ~IAppHostPlugin() = default;
    virtual AppHostLayer Layer() const { return AppHostLayer::Application; }
    /// When it is added.
    virtual void Setup(CommonAppHostBuilder&) {}
    /// All of a layer are configured, and then run, before those of the next.
    virtual Engine::Routine ConfigureAsync(AppHost&) { return {}; }
    virtual Engine::Routine RunAsync(AppHost&) { return {}; }
};

using AppHostPlugins = std::vector<std::shared_ptr<IAppHostPlugin>>;

/// Those of one layer.
struct AppHostPluginsChunk {
    AppHostLayer Layer;
    AppHostPlugins Plugins;

    /// The one of exactly this class, or none.
    template <class T>
    T* Get() const {
        for (auto& plugin : Plugins)
            if (const auto& known = *plugin; typeid(known) == typeid(T)) return static_cast<T*>(plugin.get());
        return nullptr;
    }
};

/// At most one plug-in of each class.
class AppHostPluginsHub {
public:
    /// Throws when there is one of its class.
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

    /// None when the layer has no plug-ins.
    const AppHostPluginsChunk* GetChunk(AppHostLayer layer) const;
    bool ContainsChunk(AppHostLayer layer) const { return GetChunk(layer) != nullptr; }
    /// In the order in which they are served.
    const std::vector<AppHostPluginsChunk>& Chunks() const { return chunks; }

private:
    std::vector<AppHostPluginsChunk> chunks;
};

class AppHost {
public:
    /// The one that runs, or none.
    static AppHost* Instance() { return Attached(); }
    /// Throws when another one is active.
    static void AttachAppHost(AppHost* host);
    static void DetachAppHost(const AppHost* host);
    /// With the storage service.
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

    /// Serves the plug-ins and launches. It throws, and nothing is launched, when one of them fails.
    Engine::Routine RunAsync();

    // What the engine tells it.
    void ProcessAppLaunch();
    void ProcessAppResume();
    void ProcessAppPause();
    /// Everybody is told; their errors are thrown together at the end.
    void ProcessAppQuit();

    /// For who waits until a host that was built to run has begun, or has failed to.
    Engine::RoutineHandle Starting() const { return running; }
    bool IsLaunched() const { return isLaunched; }

private:
    friend class CommonAppHostBuilder;
    static AppHost*& Attached();

    const std::shared_ptr<General::ServiceProvider> services;
    const std::shared_ptr<General::EventAggregator> events;
    const std::shared_ptr<Vorrel::AppLifecycleDispatcher> handlers;
    const std::shared_ptr<AppHostPluginsHub> plugins;
    void EndBehaviour();
    Engine::Ref<Engine::SceneObject> behaviour;
    Engine::OwnRoutine running;
    bool isLaunched = false, isPaused = true;
};

class CommonAppHostBuilder {
public:
    General::ServiceProvider& ServiceContainer() { return *services; }
    General::EventAggregator& EventAggregator() { return *events; }
    // Only as long as nobody uses the old one.
    CommonAppHostBuilder& SetServiceContainer(std::shared_ptr<General::ServiceProvider> container);
    CommonAppHostBuilder& SetEventAggregator(std::shared_ptr<General::EventAggregator> aggregator);

    CommonAppHostBuilder& AddAppLifecycleHandler(IAppLifecycleHandler& handler);
    CommonAppHostBuilder& AddPlugin(std::shared_ptr<IAppHostPlugin> plugin);
    template <class T>
    T* GetPlugin() const {
        return plugins->GetPlugin<T>();
    }
    std::unique_ptr<AppHost> Build() const;
    /// Errors are in the log.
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
