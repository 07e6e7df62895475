/*
 * Picks which recording of a sound item to play, and at what pitch. ChooseSubItem follows the
 * item's pick mode and stores the index in lastChosen, which the next call reads to step through
 * the list or to avoid a repeat. Choosing therefore changes the item.
 */
#include "sdk/sound/categories/SoundItem.h"

namespace Modules::Sound {

// 12 semitones double the pitch: 12 gives 2, 0 gives 1 and -12 gives 0.5.
float TransformPitch(float pitchSemiTones) { return std::exp2(pitchSemiTones / 12); }

void SoundSettings::Describe(Base::Fields& f) {
    f("mute", mute)("priority", priority)("spatialBlend", spatialBlend)("spread", spread);
    f("zAxisPosition", zAxisPosition);
    f("minDistance", minDistance)("maxDistance", maxDistance);
}

void SoundSubItem::Describe(Base::Fields& f) {
    f("clip", clip)("clipref", clipref)("Probability", Probability)("Volume", Volume)("PitchShift", PitchShift);
    f("Pan2D", Pan2D)("Delay", Delay)("RandomPitch", RandomPitch)("RandomVolume", RandomVolume);
    f("RandomDelay", RandomDelay)("FadeIn", FadeIn)("FadeOut", FadeOut);
}

SoundClipType SoundSubItem::SubItemType() const {
    if (clip) return SoundClipType::Clip;
    return clipref.IsStreamingAsset() ? SoundClipType::StreamingClip : SoundClipType::Unknown;
}

float SoundSubItem::GetPitch(Base::Random& random) const {
    // The random part is drawn in semitones: PitchShift 2 and RandomPitch 1 give 1 to 3 semitones,
    // a factor of about 1.06 to 1.19.
    return TransformPitch(PitchShift + random.Real(-RandomPitch, RandomPitch));
}

void SoundItem::Describe(Base::Fields& f) {
    f("Name", Name)("Loop", Loop)("Volume", Volume)("SubItemPickMode", SubItemPickMode);
    f("MaxInstanceCount", MaxInstanceCount)("SkipWhenExeeded", SkipWhenExeeded)("Delay", Delay);
    f("OverlapTime", OverlapTime)("MinTimeBetweenPlays", MinTimeBetweenPlays);
    f("overrideAudioSourceSettings", overrideAudioSourceSettings);
    f("audioSource_MinDistance", audioSource_MinDistance)("audioSource_MaxDistance", audioSource_MaxDistance);
    f("delayBetweenSubItemsInSequence", delayBetweenSubItemsInSequence);
    f("SoundSettingsOverride", SoundSettingsOverride)("subItems", subItems);
}

const SoundSubItem* SoundItem::ChooseSubItem(Base::Random& random) {
    const int count = static_cast<int>(subItems.size());
    // A single sub-item is chosen even in the mode Disabled.
    if (count == 0 || (count > 1 && SubItemPickMode == SoundPickSubItemMode::Disabled)) return nullptr;
    if (count == 1)
        lastChosen = 0;
    else if (SubItemPickMode == SoundPickSubItemMode::Random)
        lastChosen = ChooseRandomSubitem(true, random);
    else if (SubItemPickMode == SoundPickSubItemMode::RandomNotSameTwice)
        lastChosen = ChooseRandomSubitem(false, random);
    else
        lastChosen = (lastChosen + 1) % count;
    // Points into subItems, so it is valid only while that list is unchanged.
    return &subItems[static_cast<std::size_t>(lastChosen)];
}

int SoundItem::ChooseRandomSubitem(bool allowSameElementTwiceInRow, Base::Random& random) const {
    const auto weight = [&](std::size_t i) {
        return allowSameElementTwiceInRow || static_cast<int>(i) != lastChosen ? subItems[i].Probability : 0;
    };
    float total = 0;
    for (std::size_t i = 0; i < subItems.size(); ++i) total += weight(i);
    // Each sub-item owns a stretch of the total as long as its weight. Probabilities 1 and 3 make
    // 4; a draw of 2.5 drops to 1.5 and then to -1.5, which chooses index 1.
    float drawn = random.Real(0, total);
    int chosen = std::max(0, lastChosen); // nothing else has a chance
    for (std::size_t i = 0; i < subItems.size(); ++i) {
        if (weight(i) <= 0) continue;
        // Stored before the test: if rounding keeps `drawn` from falling below 0, the last
        // sub-item with a weight is chosen.
        chosen = static_cast<int>(i);
        if ((drawn -= weight(i)) < 0) break;
    }
    return chosen;
}

void SoundsCategory::Describe(Base::Fields& f) {
    f("Name", Name)("volume", Volume)("parentCategoryName", parentCategoryName);
    f("SoundSettingsOverride", SoundSettingsOverride)("AudioItems", AudioItems);
}

} // namespace Modules::Sound
