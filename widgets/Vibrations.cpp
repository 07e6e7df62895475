#include "widgets/Vibrations.h"

#include "engine/app/Application.h"

namespace Dodi {

Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config) {
    if (!config) return {};
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.SetUnscaled();
    sequence.AppendPause(static_cast<float>(config->delayBeforeStart) / 1000);
    for (const auto& element : config->vibrationSequence)
        for (int pulse = 0; pulse < element.repeatCount; ++pulse)
            sequence.Append([kind = element.hapticType] { Engine::App().haptics.Play(kind); })
                .AppendPause(static_cast<float>(element.delayBetweenMs) / 1000);
    return sequence;
}

} // namespace Dodi
