#pragma once

#include "base/EnumNames.h"
#include "base/Random.h"
#include "engine/sound/SoundClip.h"
#include "sdk/assets/AssetLink.h"

namespace Modules::Sound {

enum class SoundLoopMode { DoNotLoop, LoopSubitem, LoopSequence };
ENUM_NAMES(SoundLoopMode, DoNotLoop, LoopSubitem, LoopSequence)

enum class SoundPickSubItemMode { Disabled, Random, RandomNotSameTwice, Sequence, Simultaneously };
ENUM_NAMES(SoundPickSubItemMode, Disabled, Random, RandomNotSameTwice, Sequence, Simultaneously)

enum class SoundClipType { Unknown, Clip, StreamingClip, Native };
ENUM_NAMES(SoundClipType, Unknown, Clip, StreamingClip, Native)

/// How sounds are heard where their item says nothing else.
struct SoundSettings {
    bool mute = false;
    int priority = 128;
    float spatialBlend = 0, spread = 0;
    std::optional<float> zAxisPosition; // where the phone's own player hears it, whatever its object says
    float minDistance = 1, maxDistance = 500;

    void Describe(Base::Fields& f);
};

/// One of the recordings behind a sound, held here or read from a file when it is played.
struct SoundSubItem {
    std::shared_ptr<Engine::SoundClip> clip;
    General::AssetLink clipref;
    float Probability = 1; // compared with the others
    float Volume = 1;
    float PitchShift = 0; // in semitones
    float Pan2D = 0;
    float Delay = 0;
    float RandomPitch = 0, RandomVolume = 0; // up or down by as much as this
    float RandomDelay = 0;
    float FadeIn = 0, FadeOut = 0;

    void Describe(Base::Fields& f);

    SoundClipType SubItemType() const;
    std::string Name() const { return clip ? clip->Name() : clipref.Name(); }
    float GetPitch(Base::Random& random) const;
};

/// A sound as the game names it.
struct SoundItem {
    std::string Name;
    SoundLoopMode Loop = SoundLoopMode::DoNotLoop;
    float Volume = 1;
    SoundPickSubItemMode SubItemPickMode = SoundPickSubItemMode::RandomNotSameTwice;
    int MaxInstanceCount = 0;     // 0: any number
    bool SkipWhenExeeded = false; // instead of stopping the oldest one
    float Delay = 0;
    float OverlapTime = 0; // above 0: begins anew when it has played so long, and fades out meanwhile
    float MinTimeBetweenPlays = 0.05f;
    bool overrideAudioSourceSettings = false; // takes the two distances
    float audioSource_MinDistance = 1, audioSource_MaxDistance = 500;
    float delayBetweenSubItemsInSequence = -1; // of Simultaneously; below 0 all play at once
    std::optional<SoundSettings> SoundSettingsOverride;
    std::vector<SoundSubItem> subItems;

    int lastChosen = -1;
    double lastPlayedTime = -1;

    void Describe(Base::Fields& f);

    /// A single one is chosen in any mode. None when the item is switched off.
    const SoundSubItem* ChooseSubItem(Base::Random& random);

private:
    int ChooseRandomSubitem(bool allowSameElementTwiceInRow, Base::Random& random) const;
};

/// Sounds that are made louder and paused together. A category may stand in another one.
struct SoundsCategory {
    std::string Name;
    float Volume = 1;
    std::string parentCategoryName;
    std::optional<SoundSettings> SoundSettingsOverride;
    std::vector<SoundItem> AudioItems;

    void Describe(Base::Fields& f);
};

/// 12 semitones double the pitch.
float TransformPitch(float pitchSemiTones);

} // namespace Modules::Sound
