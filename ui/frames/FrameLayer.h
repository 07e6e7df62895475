#pragma once

#include "engine/content/Content.h"
#include "ui/frames/BaseFrame.h"

#include <map>

namespace Dodi {

struct UiData;

/// Loads the frames of one layer by name and keeps them.
class FrameLayer {
public:
    using FrameCallback = std::function<void(BaseFrame* frame)>;

    FrameLayer(UiManager& ui, Engine::SceneObject& root) : ui(ui), root(root) {}
    FrameLayer(const FrameLayer&) = delete;

    Engine::SceneObject& Root() const { return root; }

    /// Null when it has not been loaded.
    BaseFrame* Find(std::string_view name) const;
    template <class T>
    T* Find(std::string_view name) const {
        return dynamic_cast<T*>(Find(name));
    }
    /// What is shown now, or null.
    BaseFrame* Served() const { return served.Get(); }

    /// Behind what covers the whole screen nobody needs to draw it: it is hidden then, and stays the served one.
    void SetActiveRenderingFrame(bool isActive);

    /// Of the first ones the template is loaded, the others are made ready, hidden: all at once. Answers when the last
    /// one has come.
    void Initialize(const std::vector<std::string>& preloaded, const std::vector<std::string>& preinstantiated,
                    std::function<void()> onInitialized);
    /// Makes it ready, hidden. Answers once, with null when there is no such frame.
    void Prewarm(const std::string& name, FrameCallback loaded);
    /// The same, one frame after the other, so that the game does not stop for them. Rests as long as `isPaused` says
    /// so.
    Engine::Routine PreloadFramesAsync(std::vector<std::string> preloaded, std::vector<std::string> preinstantiated,
                                       std::function<bool()> isPaused = {});
    /// It and its assets go.
    void Unload(std::string_view name);

protected:
    using Entrance = BaseFrame::Entrance;
    static void SetShown(BaseFrame& frame, bool isShown, DisableTypes way, Entrance entrance = Entrance::New) {
        frame.SetShown(isShown, way, entrance);
    }

    UiManager& ui;
    Engine::Ref<BaseFrame> served;
    Engine::Ref<BaseFrame> undrawn; // it, until it is drawn again

private:
    struct Place {
        Engine::Copying copy;
        Engine::Ref<BaseFrame> frame;
        std::vector<FrameCallback> waiting;
        Base::Connection arrival;
    };
    void Arrived(const std::string& name, Engine::SceneObject* object);

    Engine::SceneObject& root;
    std::map<std::string, Place, std::less<>> frames;
    Base::Connections preloading;
};

} // namespace Dodi
