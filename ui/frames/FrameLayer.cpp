/*
 * Creates frames on demand from the addresses in the UiConfig and keeps one entry for each name.
 * Prewarm() starts a copy or joins one that is under way, OnFrameLoaded() initializes the frame,
 * hides it and answers everyone who waited, and Unload() drops the entry. Initialize() and
 * PreloadFramesAsync() prepare many frames ahead, together or one by one. Callbacks may run inside
 * the call that requested them, so entries and references can change during it.
 */
#include "ui/frames/FrameLayer.h"

#include "base/CallbackCounter.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Ask.h"
#include "ui/frames/UiManager.h"

#include <utility>

namespace Dodi {

BaseFrame* FrameLayer::Find(std::string_view name) const {
    const auto entry = frames.find(name);
    // An entry exists from the start of loading, but its reference is empty until the frame has
    // arrived, so null also means still loading.
    return entry == frames.end() ? nullptr : entry->second.frame.Get();
}

void FrameLayer::SetActiveRenderingFrame(bool isActive) {
    undrawn = isActive ? nullptr : served;
    if (served) SetShown(*served, isActive, DisableTypes::Canvas);
}

void FrameLayer::Initialize(const std::vector<std::string>& preloaded, const std::vector<std::string>& preinstantiated,
                            std::function<void()> onInitialized) {
    // With nothing to load, no callback would ever reach the counter, so the answer is given here.
    if (preloaded.empty() && preinstantiated.empty()) return onInitialized();
    const auto counter = std::make_shared<Base::CallbackCounter>(std::move(onInitialized));
    // The full count is set before any loading starts, because Prewarm() may call back at once.
    // With 2 templates and 3 frames, the fifth callback completes it.
    counter->RegisterCallbacksCount(static_cast<int>(preloaded.size() + preinstantiated.size()));
    for (const std::string& name : preloaded)
        preloading += Engine::App()
                          .content.StartLoading<Engine::SceneObject>(ui.Config->GetFrameData(name).address)
                          .WhenDone([counter](auto&&) { counter->InvokeCallback(); });
    for (const std::string& name : preinstantiated) Prewarm(name, [counter](auto) { counter->InvokeCallback(); });
}

void FrameLayer::Prewarm(const std::string& name, FrameCallback loaded) {
    if (!loaded) loaded = [](BaseFrame*) {};
    if (BaseFrame* frame = Find(name)) return loaded(frame);
    const std::string address = ui.Config->GetFrameData(name).address;
    // Checked before frames[name] is touched, so that an unknown name leaves no entry behind.
    if (address.empty()) {
        Engine::Log::Error("Missed defenition of some Ui Element in 'UiConfig'");
        return loaded(nullptr);
    }
    Entry& entry = frames[name];
    entry.callbacks.push_back(std::move(loaded));
    // More than one callback means that a copy is already being made. The first request started
    // it, and this one just waits for the same result.
    if (entry.callbacks.size() > 1) return;
    entry.copy = Engine::App().content.StartCopying(address, &root);
    // A handle of its own, because the entry may be erased while WhenDone() runs.
    Engine::Copying copy = entry.copy;
    Base::Connection connection =
        copy.WhenDone([this, name](Engine::SceneObject* object) { OnFrameLoaded(name, object); });
    // If the copy was there at once, a callback may have unloaded the frame by now, and `entry` with it.
    if (!copy.IsDone()) entry.connection = std::move(connection);
}

// The lists are taken by value because the routine is suspended between frames and may outlive the
// caller's arguments.
Engine::Routine FrameLayer::PreloadFramesAsync(std::vector<std::string> preloaded,
                                               std::vector<std::string> preinstantiated,
                                               std::function<bool()> isPaused) {
    const auto waitWhilePaused = [&isPaused] { return Engine::While([&isPaused] { return isPaused && isPaused(); }); };
    for (const std::string& name : preloaded) {
        co_await Engine::App().content.StartLoading<Engine::SceneObject>(ui.Config->GetFrameData(name).address);
        // The pause is checked after each load and not before it, so the first one starts even
        // while isPaused returns true.
        co_await waitWhilePaused();
    }
    for (const std::string& name : preinstantiated) {
        co_await Engine::Ask<BaseFrame*>([&](auto loaded) { Prewarm(name, loaded); });
        co_await waitWhilePaused();
    }
}

/// Calls all callbacks, even if one of them throws.
static void CallAll(const std::vector<FrameLayer::FrameCallback>& callbacks, BaseFrame* frame) {
    for (auto& loaded : callbacks) Engine::Guarded("a callback that waits for a frame", [&] { loaded(frame); });
}

void FrameLayer::OnFrameLoaded(const std::string& name, Engine::SceneObject* object) {
    if (root.IsDestroyed()) return; // the game is ending, and the callbacks' owners are gone
    Entry& entry = frames[name];
    auto* frame = object ? object->Get<BaseFrame>() : nullptr;
    if (frame) {
        entry.frame = frame;
        Engine::Guarded("the beginning of", name, [&] { frame->Initialize(ui, name); }); // used even if this throws
        // Hidden in the configured way from the start, and silently, so that OnHide() and OnHidden
        // don't report a frame that nobody has seen.
        frame->SetShown(false, ui.Config->GetFrameData(name).disableType, Entrance::Silent);
    } else {
        const char* const message = object ? "Instantiated UI is null: {0} => {1}" : "Prefab is NULL: {0} => {1}";
        Engine::Log::Error(Base::Format(message, ui.Config->GetFrameData(name).address, name));
        entry.copy.Release();
    }
    // The list is emptied before the calls. After a failure, a callback that requests the frame
    // again thus starts a new copy instead of joining the finished one.
    CallAll(std::exchange(entry.callbacks, {}), frame);
}

void FrameLayer::Unload(std::string_view name) {
    const auto found = frames.find(name);
    if (found == frames.end()) return;
    Entry entry = std::move(found->second); // callbacks may request the frame again
    frames.erase(found);
    // Subscribers may wait until the frame is closed. SetShown() raises nothing for a hidden frame.
    if (entry.frame && !entry.frame->IsActive()) entry.frame->OnHidden.Raise();
    if (entry.frame) entry.frame->SetShown(false, DisableTypes::GameObject);
    entry.copy.Release();
    // Whoever still waited for the copy gets null, so each request is answered even when loading
    // is cut short.
    CallAll(entry.callbacks, nullptr);
}

} // namespace Dodi
