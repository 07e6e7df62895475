/*
 * Describes the stored fields of sound configs and works out the settings that a sound really
 * uses. Properties() starts from the template and puts the overridden values on top, while
 * MarkAsOverride() adds names to that list. The holder maps keys to configs and only warns about
 * duplicate or unknown keys.
 */
#include "sdk/sound/SoundConfig.h"

#include <algorithm>

namespace Modules::Sound {

void SoundProperties::Describe(Base::Fields& f) {
    FIELDS(f, soundType, outputGroup, loop, priority, volume, pitch, stereoPan, spatialBlend, dopplerLevel, spread,
           rolloffMode, minDistance, maxDistance, canBeStoppedAutomatically, soundLimit);
}

void SoundConfig::Describe(Base::Fields& f) {
    FIELDS(f, clip, assetReference, isReferenceAsset, onlyManualUnload, shouldBePreloaded);
    f("template", baseTemplate);
    FIELDS(f, overrides);
    // Own properties are described beside the config's fields, not nested under a name.
    ownProperties.Describe(f);
}

SoundProperties SoundConfig::Properties() {
    if (!baseTemplate) return ownProperties;
    SoundProperties properties = baseTemplate->properties;
    // If the template has volume 0.5 and pitch 1, the config 0.8 and 2, and only "volume" is
    // overridden, the result is 0.8 and 1. Names that match no property are skipped.
    for (const std::string& name : overrides)
        if (const auto from = Base::FindField(ownProperties, name))
            from.type->Copy(from.field, Base::FindField(properties, name).field);
    return properties;
}

void SoundConfig::MarkAsOverride(const void* field) {
    // Finds the name by comparing addresses, so `field` must point into this config's
    // ownProperties; another pointer changes nothing. A name is listed once.
    Base::FieldVisitor find([&](const char* name, const void* described, auto&&...) {
        if (described == field && std::find(overrides.begin(), overrides.end(), name) == overrides.end())
            overrides.emplace_back(name);
    });
    ownProperties.Describe(find);
}

bool InterchangeableSoundConfigsHolder::IsEveryEntryValid() const {
    // An empty holder counts as valid; a null config does not.
    return std::ranges::all_of(presetSoundConfigs,
                               [](auto& entry) { return entry.second && entry.second->IsValidConfig(); });
}

void InterchangeableSoundConfigsHolder::Add(const std::string& key, std::shared_ptr<SoundConfig> soundConfig) {
    // The existing entry stays if the key is taken.
    if (!presetSoundConfigs.try_emplace(key, std::move(soundConfig)).second)
        Engine::Log::Warning("Config Holder already has an entry with key: " + key);
}

void InterchangeableSoundConfigsHolder::Remove(const std::string& key) {
    if (!presetSoundConfigs.erase(key)) Engine::Log::Warning("There is no entry with this key: " + key);
}

} // namespace Modules::Sound
