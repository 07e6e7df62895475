#pragma once

#include "engine/content/Content.h"
#include "ui/frames/BaseFrame.h"

#include <map>

namespace Dodi {

struct UiData;

/// Loads the frames of one layer by their names, and keeps them.
class FrameLayer {
public:
    using FrameCallback = std::function<void(BaseFrame* frame)>;

    FrameLayer(UiManager& ui, Engine::SceneObject& root) : ui(ui), root(root) {}
    FrameLayer(const FrameLayer&) = delete;

    Engine::SceneObject& Root() const { return root; }

    /// Returns null if the frame has not been loaded.
    BaseFrame* Find(std::string_view name) const;
    template <class T>
    T* Find(std::string_view name) const {
        return dynamic_cast<T*>(Find(name));
    }
    /// Returns the frame that is shown, or null.
    BaseFrame* Served() const { return served.Get(); }

    /// Switches the drawing of the shown frame off while something covers the whole screen, and on again. This also
    /// calls OnHide() and OnShow(), but Served() returns the frame all the same.
    void SetActiveRenderingFrame(bool isActive);

    /// Loads the templates of the `preloaded` frames, and creates the `preinstantiated` ones, hidden: all at the same
    /// time. Calls back when everything is there.
    void Initialize(const std::vector<std::string>& preloaded, const std::vector<std::string>& preinstantiated,
                    std::function<void()> onInitialized);
    /// Creates a frame, hidden, if it isn't there yet. `loaded` is called once, with null if there is no such frame.
    void Prewarm(const std::string& name, FrameCallback loaded);
    /// Like Initialize(), but one after the other, so that the game doesn't stall. Pauses while `isPaused` returns
    /// true.
    Engine::Routine PreloadFramesAsync(std::vector<std::string> preloaded, std::vector<std::string> preinstantiated,
                                       std::function<bool()> isPaused = {});
    /// Destroys a frame and releases its assets.
    void Unload(std::string_view name);

protected:
    using Entrance = BaseFrame::Entrance;
    static void SetShown(BaseFrame& frame, bool isShown, DisableTypes disableType, Entrance entrance = Entrance::New) {
        frame.SetShown(isShown, disableType, entrance);
    }

    UiManager& ui;
    Engine::Ref<BaseFrame> served;
    Engine::Ref<BaseFrame> undrawn; // the served frame, while its drawing is switched off

private:
    struct Entry {
        Engine::Copying copy;
        Engine::Ref<BaseFrame> frame;
        std::vector<FrameCallback> callbacks;
        Base::Connection connection;
    };
    void OnFrameLoaded(const std::string& name, Engine::SceneObject* object);

    Engine::SceneObject& root;
    std::map<std::string, Entry, std::less<>> frames;
    Base::Connections preloading;
};

} // namespace Dodi
