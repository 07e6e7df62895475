#include "sdk/host/AppHost.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::Vorrel {
namespace {

AppHost* theHost = nullptr;

/// What was given, or a new one to own.
template <class T>
T& GivenOr(std::unique_ptr<T>& own, T* given) {
    if (!given) own = std::make_unique<T>();
    return given ? *given : *own;
}

void RaiseGuarded(const Base::Signal<>& signal) {
    signal.RaiseGuarded([] { Engine::Log::Exception("a handler of the application's lifecycle"); });
}

} // namespace

AppHost::AppHost(General::ServiceContainer* services, General::EventAggregator* events)
    : services(GivenOr(ownServices, services)), events(GivenOr(ownEvents, events)) {
    this->services.CreateService(*this).BindTo<AppHost>(General::ServiceBindingOptions::Exclusive).AsSingleton();
}

AppHost::~AppHost() {
    start.Stop();
    Quit();
    if (theHost == this) theHost = nullptr;
    services.RemoveService<AppHost>();
}

AppHost* AppHost::Instance() { return theHost; }

void AppHost::AddPlugin(Base::TypeKey type, std::unique_ptr<IAppHostPlugin> plugin) {
    if (FindPlugin(type))
        throw std::logic_error("Failed to add plugin of type '" + std::string(type.Name()) +
                               "' because it already exists.");
    const auto place = std::ranges::find_if(
        plugins, [layer = plugin->Layer()](const Plugin& other) { return other.plugin->Layer() < layer; });
    plugins.insert(place, {type, std::move(plugin)})->plugin->Setup(*this);
}

IAppHostPlugin* AppHost::FindPlugin(Base::TypeKey type) const {
    const auto found = std::ranges::find(plugins, type, &Plugin::type);
    return found == plugins.end() ? nullptr : found->plugin.get();
}

Engine::RoutineHandle AppHost::RunAsync() {
    if (theHost) throw std::logic_error("Another application host is already active.");
    theHost = this;
    auto& application = Engine::App();
    connections += application.Paused.Subscribe([this] { Pause(); });
    connections += application.Resumed.Subscribe([this] { Resume(); });
    connections += application.Quitting.Subscribe([this] { Quit(); });
    return start = application.scenes.routines.Start([this] { return RunPlugins(); });
}

Engine::Routine AppHost::RunPlugins() {
    const auto check = [](bool succeeded) {
        if (!succeeded) throw std::runtime_error("A plug-in has kept the application host from starting");
    };
    for (std::size_t first = 0, next = 0; first < plugins.size(); first = next) {
        const auto layer = plugins[first].plugin->Layer();
        while (next < plugins.size() && plugins[next].plugin->Layer() == layer) ++next;
        for (auto i = first; i < next; ++i) check(co_await plugins[i].plugin->ConfigureAsync(*this));
        for (auto i = first; i < next; ++i) check(co_await plugins[i].plugin->RunAsync(*this));
    }
    Launch();
}

void AppHost::Launch() {
    isLaunched = true;
    lifecycle.EnumerateForward(&IAppLifecycleHandler::OnAppLaunch);
    RaiseGuarded(AppLaunch);
    Resume();
}

void AppHost::Resume() {
    if (!isLaunched || !std::exchange(isPaused, false)) return;
    lifecycle.EnumerateForward(&IAppLifecycleHandler::OnAppResume);
    RaiseGuarded(AppResume);
}

void AppHost::Pause() {
    if (!isLaunched || std::exchange(isPaused, true)) return;
    RaiseGuarded(AppPause);
    lifecycle.EnumerateBackward(&IAppLifecycleHandler::OnAppPause);
}

void AppHost::Quit() {
    if (!isLaunched) return;
    Pause();
    RaiseGuarded(AppQuit);
    lifecycle.EnumerateBackward(&IAppLifecycleHandler::OnAppQuit);
    isLaunched = false;
    connections.Clear();
    theHost = nullptr;
}

} // namespace Modules::Vorrel
