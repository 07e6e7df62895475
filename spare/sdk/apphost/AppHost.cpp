/*
 * Assembles an application from plug-ins and passes the engine's lifecycle events to it. A
 * CommonAppHostBuilder collects services, handlers and plug-ins and shares them with the AppHost
 * it builds. RunAsync() attaches the host, places a scene object that forwards engine events, runs
 * the plug-ins layer by layer and then launches. From then on, two flags, isLaunched and isPaused,
 * decide which events reach the handlers and signals. Quitting pauses first, notifies everyone
 * despite exceptions, and detaches the host.
 */
#include "spare/sdk/apphost/AppHost.h"

#include "base/ClassName.h"
#include "base/ErrorText.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/apphost/DataSources.h"
#include "spare/sdk/native/FeskAndroidJava.h"

#include <algorithm>
#include <ranges>
#include <thread>

namespace Modules::Vorrel {

using Engine::App;

namespace {

/// Forwards the events of the engine to the host.
class CommonAppHostBehaviour final : public Engine::Component {
public:
    AppHost* appHost = nullptr;

protected:
    void Created() override {
        const auto forward = [this](void (AppHost::*process)()) {
            if (appHost) (appHost->*process)(); // the host may have been destroyed earlier in this frame
        };
        connections += App().Paused.Subscribe([forward] { forward(&AppHost::ProcessAppPause); });
        connections += App().Resumed.Subscribe([forward] { forward(&AppHost::ProcessAppResume); });
    }
    // If the object is destroyed while still linked to a host, the application counts as ended.
    // EndBehaviour() cuts the link first to avoid this.
    void Destroyed() override {
        if (appHost) appHost->ProcessAppQuit();
    }
};

std::logic_error InUse(const char* what) {
    return std::logic_error(Base::Format("Failed to change a {0} implementation because current implementation is "
                                         "already in use. To avoid this issue you should call Set{0} on top before any "
                                         "other methods of IAppHostBuilder.",
                                         what));
}

std::string Joined(std::string message, const std::vector<std::exception_ptr>& errors) {
    // An exception_ptr does not reveal its text, so each exception is thrown again and described
    // inside the handler.
    for (auto& error : errors) try {
            std::rethrow_exception(error);
        } catch (...) {
            message += "\n" + Base::ErrorText();
        }
    return message;
}

} // namespace

// The base class is initialized before the member, so Joined() reads the errors before they are
// moved away.
AggregateException::AggregateException(const std::string& message, std::vector<std::exception_ptr> errors)
    : runtime_error(Joined(message, errors)), InnerExceptions(std::move(errors)) {}

// --- handlers

void AppLifecycleDispatcher::Add(IAppLifecycleHandler& handler, AppHostLayer layer, int order) {
    // Inserting now would invalidate the iterators of the running enumeration. Duplicates are
    // sorted out when the queue is passed through Add() again at its end.
    if (isInProgress) {
        toAdd.push_back({&handler, layer, order});
        return;
    }
    if (Contains(handler)) return;
    // Finds the first entry that must come after the new one. With orders 0 and 5 in a layer,
    // another 0 goes between them, so equal orders keep the sequence in which they were added.
    const auto isBehind = [&](const Descriptor& other) {
        return other.Layer != layer ? other.Layer < layer : other.Order > order;
    };
    descriptors.insert(std::ranges::find_if(descriptors, isBehind), {&handler, layer, order});
}

void AppLifecycleDispatcher::Remove(IAppLifecycleHandler& handler) {
    const auto isSameHandler = [&](const Descriptor& descriptor) { return descriptor.Handler == &handler; };
    std::erase_if(toAdd, isSameHandler);
    // During an enumeration the entry is only set to null, which keeps iterators valid and
    // prevents further calls to the handler. The outermost Enumerate() erases it later.
    if (!isInProgress) return void(std::erase_if(descriptors, isSameHandler));
    if (const auto found = std::ranges::find_if(descriptors, isSameHandler); found != descriptors.end())
        found->Handler = nullptr;
}

std::optional<AppLifecycleDispatcher::Descriptor>
AppLifecycleDispatcher::TryGetDescriptor(const IAppLifecycleHandler& handler) const {
    // Handlers still waiting in toAdd are not found, nor are those removed during a call.
    const auto found = std::ranges::find(descriptors, &handler, &Descriptor::Handler);
    return found == descriptors.end() ? std::nullopt : std::optional(*found);
}

// Runs `visit` while the list of handlers is protected from structural changes, and applies the
// postponed ones afterwards. Calls may be nested: only the outermost one cleans up, since the
// outer loops still use the list.
template <class Visit>
void AppLifecycleDispatcher::Enumerate(Visit visit) {
    struct CallEnd { // also runs after an exception
        AppLifecycleDispatcher& dispatcher;
        // true if a handler has triggered another event
        const bool wasInProgress = std::exchange(dispatcher.isInProgress, true);
        ~CallEnd() {
            if (wasInProgress) return;
            // Must be reset before the queue is processed, or Add() would put the handlers back
            // into it.
            dispatcher.isInProgress = false;
            std::erase_if(dispatcher.descriptors, [](auto& descriptor) { return !descriptor.Handler; });
            for (auto& [handler, layer, order] : std::exchange(dispatcher.toAdd, {}))
                dispatcher.Add(*handler, layer, order);
        }
    } const callEnd{*this};
    visit();
}

void AppLifecycleDispatcher::EnumerateForward(const Action& action) {
    Enumerate([&] {
        for (auto& descriptor : descriptors)
            if (descriptor.Handler) action(*descriptor.Handler);
    });
}

void AppLifecycleDispatcher::EnumerateBackward(const Action& action) {
    Enumerate([&] {
        for (auto& descriptor : std::views::reverse(descriptors))
            if (descriptor.Handler) action(*descriptor.Handler);
    });
}

void AppLifecycleDispatcher::EnumerateBackwardSafely(const Action& action, std::vector<std::exception_ptr>& errors) {
    // Exceptions are caught around each single handler, inside the loop, so the remaining handlers
    // still get their call.
    EnumerateBackward([&](IAppLifecycleHandler& handler) {
        try {
            action(handler);
        } catch (...) {
            errors.push_back(std::current_exception());
        }
    });
}

// --- plug-ins

void AppHostPluginsHub::AddPlugin(std::shared_ptr<IAppHostPlugin> plugin) {
    if (!plugin) return;
    // typeid on a reference gives the actual class of the object, so a class and one derived from
    // it can both be added.
    const auto& added = *plugin;
    for (auto& chunk : chunks)
        for (auto& existing : chunk.Plugins)
            if (const auto& existingPlugin = *existing; typeid(existingPlugin) == typeid(added))
                throw std::logic_error(Base::Format("Failed to add plugin of type '{0}' because it already exists.",
                                                    Base::ClassName(typeid(added))));
    const AppHostLayer layer = plugin->Layer();
    // The chunks are sorted by descending layer. With layers 100 and 0 present, a plug-in of layer
    // 10 gets a new chunk between them.
    auto chunkPosition = std::ranges::lower_bound(chunks, layer, std::greater(), &AppHostPluginsChunk::Layer);
    if (chunkPosition == chunks.end() || chunkPosition->Layer != layer)
        chunkPosition = chunks.insert(chunkPosition, {layer, {}});
    chunkPosition->Plugins.push_back(std::move(plugin));
}

bool AppHostPluginsHub::RemovePlugin(const IAppHostPlugin& plugin) {
    std::size_t removed = 0;
    for (auto& chunk : chunks)
        removed += std::erase_if(chunk.Plugins, [&](auto& other) { return other.get() == &plugin; });
    // Empty chunks are dropped, because ContainsChunk() takes the existence of a chunk as proof
    // that the layer has plug-ins.
    std::erase_if(chunks, [](auto& chunk) { return chunk.Plugins.empty(); });
    return removed > 0;
}

bool AppHostPluginsHub::ContainsPlugin(const IAppHostPlugin& plugin) const {
    return std::ranges::any_of(chunks, [&](auto& chunk) {
        return std::ranges::any_of(chunk.Plugins, [&](auto& other) { return other.get() == &plugin; });
    });
}

// The pointer leads into the vector, so it must not be kept while plug-ins are added or removed.
const AppHostPluginsChunk* AppHostPluginsHub::GetChunk(AppHostLayer layer) const {
    const auto found = std::ranges::find(chunks, layer, &AppHostPluginsChunk::Layer);
    return found == chunks.end() ? nullptr : &*found;
}

// --- AppHost

AppHost*& AppHost::Attached() {
    struct Slot {
        AppHost* host = nullptr;
    };
    return App().The<Slot>().host;
}

void AppHost::AttachAppHost(AppHost* host) {
    AppHost*& attached = Attached();
    // Attaching the same host again is allowed, which lets RunAsync() be called repeatedly. Null
    // clears the slot.
    if (host && attached && host != attached) throw std::logic_error("Another application host is already active.");
    attached = host;
}

void AppHost::DetachAppHost(const AppHost* host) {
    if (host == Attached())
        Attached() = nullptr;
    else
        Engine::Log::Warning("Failed to detach application host because it is not attached.");
}

AppHost::AppHost(std::shared_ptr<General::ServiceProvider> newServices,
                 std::shared_ptr<General::EventAggregator> newEvents,
                 std::shared_ptr<Vorrel::AppLifecycleDispatcher> newHandlers,
                 std::shared_ptr<AppHostPluginsHub> newPlugins)
    : services(std::move(newServices)), events(std::move(newEvents)), handlers(std::move(newHandlers)),
      plugins(std::move(newPlugins)) {
    // The container is shared and may outlive the host, so the destructor has to remove this
    // entry.
    services->CreateService(*this).BindTo<AppHost>(General::ServiceBindingOptions::Exclusive).AsSingleton();
}

// Quits first, while the host can still be found in its services. ProcessAppQuit() may throw,
// which must not leave a destructor, hence the guard.
AppHost::~AppHost() {
    Engine::Guarded("the end of the application host", [this] { ProcessAppQuit(); });
    EndBehaviour();
    services->RemoveService<AppHost>();
    // ProcessAppQuit() detaches only a launched host. One whose plug-ins failed is still attached
    // here.
    if (Attached() == this) Attached() = nullptr;
}

Storage::StorageService& AppHost::StorageService() const {
    return services->GetRequiredService<Storage::StorageService>();
}

void AppHost::EndBehaviour() {
    if (!behaviour) return;
    behaviour->Get<CommonAppHostBehaviour>()->appHost = nullptr; // otherwise its destruction would make the host quit
    behaviour->Destroy();
}

Engine::Routine AppHost::RunAsync() {
    // Comes first so that nothing is created if another host is active.
    AttachAppHost(this);
    EndBehaviour(); // the component of an earlier run
    auto object = Engine::Scenes::MakeTemplate("VorrelAppHost");
    object->Add<CommonAppHostBehaviour>().appHost = this;
    behaviour = &App().scenes.Place(std::move(object));
    // Otherwise a change of scene would destroy the component, and with it end the application.
    App().scenes.MakeSurvive(*behaviour);

    // Turns a plug-in's negative result into an exception, which ends the routine before
    // ProcessAppLaunch().
    const auto check = [](bool isDone) {
        if (!isDone) throw std::runtime_error("The application host cannot start");
    };
    App().The<General::AndroidJava>().callStatic("org.vorrel.foundation.apphost.AppHost", "run", {});
    for (auto& chunk : std::vector(plugins->Chunks())) { // copied, because plug-ins may be added or removed meanwhile
        for (auto& plugin : chunk.Plugins) check(co_await plugin->ConfigureAsync(*this));
        for (auto& plugin : chunk.Plugins) check(co_await plugin->RunAsync(*this));
    }
    ProcessAppLaunch();
}

void AppHost::ProcessAppLaunch() {
    // The flag is set before the handlers run, so a repeated launch has no effect, even from
    // within a handler.
    if (std::exchange(isLaunched, true)) return;
    handlers->EnumerateForward([](auto& handler) { handler.OnAppLaunch(); });
    AppLaunch.Raise();
    ProcessAppResume();
}

void AppHost::ProcessAppResume() {
    // isLaunched is tested first, so that an event before the launch leaves isPaused true. The
    // launch relies on this for its first resume.
    if (!isLaunched || !std::exchange(isPaused, false)) return;
    handlers->EnumerateForward([](auto& handler) { handler.OnAppResume(); });
    AppResume.Raise();
}

void AppHost::ProcessAppPause() {
    if (!isLaunched || std::exchange(isPaused, true)) return;
    // Mirrors the resume: the signal comes before the handlers, and these are called in reverse.
    AppPause.Raise();
    handlers->EnumerateBackward([](auto& handler) { handler.OnAppPause(); });
}

// Does nothing unless launched, so the component and the destructor may both call it.
void AppHost::ProcessAppQuit() {
    if (!isLaunched) return;
    std::vector<std::exception_ptr> errors;
    const auto callSafely = [&](auto call) {
        try {
            call();
        } catch (...) {
            errors.push_back(std::current_exception());
        }
    };
    // Needs isLaunched to be still true, which is why the flag is cleared only after all
    // notifications.
    callSafely([&] { ProcessAppPause(); });
    callSafely([&] { AppQuit.Raise(); });
    handlers->EnumerateBackwardSafely([](auto& handler) { handler.OnAppQuit(); }, errors);
    isLaunched = false;
    DetachAppHost(this);
    // Thrown last, when the host is already detached and marked as ended.
    if (!errors.empty()) throw AggregateException("The application host has ended with errors.", std::move(errors));
}

// --- the builder

CommonAppHostBuilder& CommonAppHostBuilder::SetServiceContainer(std::shared_ptr<General::ServiceProvider> container) {
    if (services->Count() > 0) throw InUse("ServiceContainer");
    services = std::move(container);
    return *this;
}

CommonAppHostBuilder& CommonAppHostBuilder::SetEventAggregator(std::shared_ptr<General::EventAggregator> aggregator) {
    if (events->SubscribersCount() > 0) throw InUse("EventAggregator");
    events = std::move(aggregator);
    return *this;
}

CommonAppHostBuilder& CommonAppHostBuilder::AddAppLifecycleHandler(IAppLifecycleHandler& handler) {
    // Only a reference is kept, so the handler must live until it is removed or no longer called.
    handlers->Add(handler);
    return *this;
}

CommonAppHostBuilder& CommonAppHostBuilder::AddPlugin(std::shared_ptr<IAppHostPlugin> plugin) {
    // Throws for a duplicate before Setup() can change the builder. The pointer is copied because
    // it is needed again below.
    plugins->AddPlugin(plugin);
    if (plugin) plugin->Setup(*this);
    return *this;
}

std::unique_ptr<AppHost> CommonAppHostBuilder::Build() const {
    // The host shares these objects with the builder, so handlers or plug-ins added to the builder
    // later reach the host as well.
    return std::make_unique<AppHost>(services, events, handlers, plugins);
}

std::unique_ptr<AppHost> CommonAppHostBuilder::BuildAndRunAsync() const {
    auto host = Build();
    // The routine is stored in the host it runs. The caller receives the host while plug-ins may
    // still be starting, and has to keep it alive for that time.
    host->starting.Start([runningHost = host.get()]() -> Engine::Routine {
        co_await runningHost->RunAsync();
        const auto thread = std::hash<std::thread::id>()(std::this_thread::get_id());
        Engine::Log::Message(Base::Format("Thread Id = {0}", thread));
    });
    return host;
}

CommonAppHostBuilder AppHost::CreateDefault() {
    CommonAppHostBuilder builder;
    // Added first, so it comes before plug-ins that the caller adds to the same layer.
    builder.AddPlugin(std::make_shared<Storage::StorageServicePlugin>());
    return builder;
}

} // namespace Modules::Vorrel
