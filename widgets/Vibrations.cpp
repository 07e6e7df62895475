#include "widgets/Vibrations.h"

#include "engine/app/Application.h"

namespace Dodi {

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
