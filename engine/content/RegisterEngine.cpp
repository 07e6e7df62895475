#include "engine/content/RegisterEngine.h"

#include "base/Text.h"
#include "engine/content/Content.h"
#include "engine/drawing/RegisterDrawing.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Skeleton.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundListener.h"
#include "engine/sound/SoundSource.h"
#include "engine/ui/RegisterUi.h"

namespace Engine {

namespace {

Base::Result<std::shared_ptr<void>> LoadSound(const std::string&, const std::string& path) {
    std::shared_ptr<void> clip = SoundClip::Load(path);
    // Becomes an error here, so that a null clip is never passed on as a loaded sound.
    if (!clip) return Base::Error{"the sound cannot be read; the log says why", {}};
    return clip;
}

void RegisterSound(Content& content) {
    content.components.Add<SoundSource, SoundListener>();
    content.AddKind<SoundClip>({"sounds", ".ogg", LoadSound});
}

/// An animator in a stand-in accepts any state. The marks of the field say which ones need a certain length or call an
/// action.
void AddClips(Component& component, const std::string&, const Base::FieldMarks& marks) {
    // The marks "open 0.3 Ready, idle" give a clip "open" of 0.3 seconds with the action "Ready",
    // and a clip "idle" of 0.5 seconds with no action.
    for (const std::string& clip : Base::Split(marks.clips ? marks.clips : "", ",")) {
        const auto parts = Base::Split(Base::Trim(clip), " ");
        const auto seconds = parts.size() > 1 ? Base::ParseNumber<float>(parts[1]) : std::nullopt;
        if (!parts[0].empty())
            static_cast<Animator&>(component).AddStandInClip(parts[0], seconds.value_or(0.5f),
                                                             parts.size() > 2 ? parts[2] : std::string());
    }
}

void RegisterMotion(Content& content) {
    content.components.Add<Animator, ClipPlayer, Skeleton>();
    content.AddRecords<Clip>("clips");
    content.AddRecords<AnimatorPlan>("animators");
    // The look is chosen only for components that are an Animator, which AddClips() relies on for
    // its cast.
    content.standIns.SetLook<Animator>({.decorate = AddClips});
}

} // namespace

void RegisterEngine(Content& content) {
    RegisterSound(content);
    RegisterMotion(content);
    RegisterDrawing(content);
    RegisterUi(content);
}

} // namespace Engine
