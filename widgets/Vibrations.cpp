#include "widgets/Vibrations.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi {

static std::shared_ptr<MinigameTapticSettings> Named() {
    return Engine::App().content.Load<MinigameTapticSettings>("vibrations/Named");
}

float MinigameTapticSettings::Period() {
    const auto settings = Named();
    return (settings ? settings->period : 16) / 1000;
}

std::optional<Engine::Haptic> MinigameTapticSettings::Find(const std::string& name) {
    const auto settings = Named();
    const Pair* found = settings ? Base::FindBy(settings->pairs, name, &Pair::name) : nullptr;
    if (found) return found->haptic;
    Engine::Log::Error("Can not find VibroType for " + name);
    return std::nullopt;
}

Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config) {
    if (!config) return {};
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.SetUnscaled();
    sequence.AppendPause(static_cast<float>(config->DelayBeforeStart) / 1000);
    for (const auto& element : config->VibrationSequence)
        for (int pulse = 0; pulse < element.RepeatCount; ++pulse)
            sequence.Append([kind = element.HapticType] { Engine::App().haptics.Play(kind); })
                .AppendPause(static_cast<float>(element.DelayBetweenMS) / 1000);
    return sequence;
}

} // namespace Dodi
