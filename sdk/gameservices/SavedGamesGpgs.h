#pragma once

#include "base/SharedSignal.h"
#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "sdk/gameservices/SocialGpgs.h"
#include "sdk/startup/PlatformInfo.h"

#include <cmath>
#include <stdexcept>
#include <utility>

namespace Modules::General::GooglePlayGameServices {

/// Key-value storage in the player's account, shared by all their devices. Changes are local until Save(). In builds
/// for other stores, it is always empty.
class SavedGamesGpgs {
public:
    SavedGamesGpgs(GpgsAccount& account, LocalUserGpgs& user, SocialGpgs& social)
        : account(account), user(user), social(social) {}

    /// Raised after each load or save. False if it has failed, or if there was nothing to load.
    Base::SharedSignal<bool> OnProgressLoad, OnProgressSaved;

    /// Asks the player to sign in, if they are not signed in yet.
    void Initialize();
    /// Whether the storage can be used. The player must have granted DriveAppFolder and GamesLite.
    bool IsAuthenticated() const;
    /// True after a successful load, until a load or save fails.
    bool IsLoaded() const { return isLoaded; }

    /// Returns `otherwise` if the value is missing, or is a text although T is a number. Numbers and booleans are
    /// converted to T; throws if that is impossible. In builds for other stores, always returns T().
    template <class T>
    T Get(std::string_view key, T otherwise = {}) const {
        using enum Engine::Json::Kind;
        if (PlatformInfo::AndroidTarget() != AndroidTarget::GooglePlay) return {};
        if (!HasKey(key)) return otherwise;
        const Engine::Json& stored = gameProgress[key];
        const auto kind = stored.GetKind();
        if (kind == Bool || kind == Integer || kind == Real) return Converted<T>(stored);
        if (!stored.IsText() || !std::is_arithmetic_v<T>) (void)Engine::FromJson(stored, otherwise);
        return otherwise;
    }
    template <class T>
    void Set(std::string_view key, const T& value, bool shouldSaveImmediately = false) {
        if (PlatformInfo::AndroidTarget() != AndroidTarget::GooglePlay) return;
        gameProgress.Set(key, Engine::ToJson(value));
        if (shouldSaveImmediately) Save();
    }
    bool HasKey(std::string_view key) const { return gameProgress.Has(key); }
    /// These two call Save().
    void DeleteKey(std::string_view key);
    void DeleteAll();

    void Save();
    /// Replaces all values by the stored ones.
    void LoadGameProgress();
    /// Deletes the stored values, but not the local ones.
    void DeleteGameProgress();

private:
    template <class T>
    static T Converted(const Engine::Json& stored) {
        using enum Engine::Json::Kind;
        const auto kind = stored.GetKind();
        const std::int64_t integer = kind == Bool ? stored.Bool() : stored.Integer();
        const double real = kind == Real ? stored.Real() : static_cast<double>(integer);
        if constexpr (std::is_same_v<T, std::string>)
            return kind == Bool   ? Base::ToText(stored.Bool())
                   : kind == Real ? Base::ToText(real)
                                  : Base::ToText(integer);
        else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>)
            return static_cast<T>(real);
        else if constexpr (std::is_integral_v<T>) {
            const double rounded = std::nearbyint(real);
            if (kind != Real || std::abs(rounded) < 0x1p63) { // else it does not fit into 64 bits
                const std::int64_t value = kind == Real ? static_cast<std::int64_t>(rounded) : integer;
                if (std::in_range<T>(value)) return static_cast<T>(value);
            }
        }
        throw std::invalid_argument("The saved value " + stored.ToText() + " has another type than requested");
    }

    GpgsAccount& account;
    LocalUserGpgs& user;
    SocialGpgs& social;
    Engine::Json gameProgress = Engine::Json::Object();
    bool isInitialized = false, isLoaded = false;
};

} // namespace Modules::General::GooglePlayGameServices
