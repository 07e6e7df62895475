#pragma once

#include <vector>

namespace Modules::Vorrel {

/// A higher layer is served first.
enum class AppHostLayer { Application = 0, PreApplication = 10, PostInternal = 90, Internal = 100, Default = 0 };

class IAppLifecycleHandler {
public:
    virtual ~IAppLifecycleHandler() = default;
    virtual void OnAppLaunch() {}
    virtual void OnAppResume() {}
    virtual void OnAppPause() {}
    virtual void OnAppQuit() {}
};

/// Tells handlers what happens to the application: by layer, then the lower order number first. Those that start first
/// stop last. Handlers may come and go while others are being told; one that came waits for the next time.
class AppLifecycleDispatcher {
public:
    /// A handler that is there already stays where it is.
    void Add(IAppLifecycleHandler& handler, AppHostLayer layer = AppHostLayer::Application, int order = 0);
    void Add(IAppLifecycleHandler& handler, int order) { Add(handler, AppHostLayer::Application, order); }
    void Remove(IAppLifecycleHandler& handler);
    bool Contains(const IAppLifecycleHandler& handler) const;
    std::size_t Count() const { return handlers.size(); }

    /// An exception of a handler is logged, and the others are still told.
    void EnumerateForward(void (IAppLifecycleHandler::*event)()) { Tell(handlers, event); }
    void EnumerateBackward(void (IAppLifecycleHandler::*event)()) { Tell({handlers.rbegin(), handlers.rend()}, event); }

private:
    struct Entry {
        IAppLifecycleHandler* handler;
        AppHostLayer layer;
        int order;
    };
    void Tell(std::vector<Entry> told, void (IAppLifecycleHandler::*event)());

    std::vector<Entry> handlers;
};

} // namespace Modules::Vorrel
