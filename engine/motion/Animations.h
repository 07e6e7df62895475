#pragma once

#include "engine/motion/Clip.h"
#include "engine/scene/Component.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// Base of components that move their object frame by frame, after the tweens.
class Animated : public Component {
public:
    virtual void Animate(float seconds) = 0;

protected:
    void Enabled() override;
    void Disabled() override;
};

/// Runs all live Animated components, in the order in which they became live.
class Animations {
public:
    void Add(Animated& animated) { components.push_back(&animated); }
    void Remove(Animated& animated);
    void Run(float seconds);

private:
    std::vector<Animated*> components; // null: removed since the last Run()
};

/// Plays clips by name, one at a time.
class ClipPlayer : public Animated {
public:
    /// If true, clips go on while the game is frozen.
    bool unscaled = false;

    void Add(std::string name, std::shared_ptr<const Clip> clip);
    bool Has(std::string_view name) const { return clips.find(name) != clips.end(); }
    float Length(std::string_view name) const;

    /// Plays a clip from its start, in place of the current one. Returns false if there is no such clip.
    bool Play(std::string_view name);
    void Stop() { isPlaying = false; }
    /// Stops, and sets the fields to the current clip's values at its start.
    void Rewind();
    void SetTime(float seconds) { time = seconds; }
    float Time() const { return time; }
    /// Sets the fields to the current clip's values at Time() at once.
    void ApplyFields();
    bool IsPlaying() const { return isPlaying; }
    const std::string& Current() const { return current; }

    void Describe(Base::Fields& f) override;
    void Animate(float seconds) override;

protected:
    void Destroyed() override { bound.reset(); }

private:
    BoundClip* Bound();

    std::map<std::string, std::shared_ptr<const Clip>, std::less<>> clips;
    std::string current;
    std::shared_ptr<BoundClip> bound;
    bool isPlaying = false, hasJustStarted = false;
    float time = 0;
};

} // namespace Engine
