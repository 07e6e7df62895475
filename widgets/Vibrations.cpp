/*
 * Turns vibration names and configured patterns into haptic pulses. Names are looked up in the
 * loaded settings or, without them, in the built-in defaults; an unknown name plays nothing.
 * Patterns bypass the names and become a tween that fires each pulse in turn.
 */
#include "widgets/Vibrations.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi {

std::shared_ptr<const MinigameTapticSettings> MinigameTapticSettings::LoadSettings() {
    const auto settings = Engine::App().content.Load<MinigameTapticSettings>("vibrations/Named");
    return settings ? settings : std::make_shared<MinigameTapticSettings>();
}

// The default of 16 gives 0.016 seconds.
float MinigameTapticSettings::Period() { return LoadSettings()->period / 1000; }

std::optional<Engine::Haptic> MinigameTapticSettings::Find(const std::string& name) {
    const auto settings = LoadSettings();
    if (const Pair* pair = Base::FindBy(settings->pairs, name, &Pair::name)) return pair->haptic;
    Engine::Log::Error("Can not find VibroType for " + name);
    return std::nullopt;
}

void MakeVibro(const std::string& name) {
    if (const auto haptic = MinigameTapticSettings::Find(name)) Engine::App().haptics.Play(*haptic);
}

void SetPermanentVibration(bool value, const std::string& name) {
    Engine::Haptics& haptics = Engine::App().haptics;
    if (!value) return haptics.SetEndless(false);
    // A running vibration keeps its haptic: another name takes effect only after a call with
    // false.
    if (haptics.IsEndless()) return;
    if (const auto haptic = MinigameTapticSettings::Find(name)) haptics.SetEndless(true, *haptic);
}

Engine::Tween StartVibrationSequence(const VibrationSequenceConfig* config) {
    if (!config) return {};
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.SetUnscaled();
    sequence.AppendPause(static_cast<float>(config->DelayBeforeStart) / 1000);
    // Each haptic is captured by value, so the config need not outlive the tween. With a start
    // delay of 200, two repeats and 100 between them, pulses come at 0.2 and 0.3 seconds and the
    // tween ends at 0.4.
    for (const auto& element : config->VibrationSequence)
        for (int pulse = 0; pulse < element.RepeatCount; ++pulse)
            sequence.Append([kind = element.HapticType] { Engine::App().haptics.Play(kind); })
                .AppendPause(static_cast<float>(element.DelayBetweenMS) / 1000);
    return sequence;
}

} // namespace Dodi
