#pragma once

#include "base/Signal.h"

#include <functional>
#include <string>

/// For games that let Firebase keep settings, progress or accounts. This one does so by servers of its own: here they
/// always answer that there is nothing.
namespace Modules::Firebase {

struct FirebaseAuthenticationDummy {
    static constexpr bool IsLoggedIn = false;
    void SignIn(const std::string& /*token*/, const std::function<void(bool)>& callback) const { callback(false); }
};

struct FirebaseDatabaseDummy {
    void SetUserData(const std::string& /*data*/, const std::function<void(bool)>& callback) const { callback(false); }
    void GetUserData(const std::function<void(std::string)>& callback) const { callback(""); }
};

struct FirebaseRemoteConfigDummy {
    static constexpr bool IsDataFetched = false;
    Base::Signal<bool> OnRemoteConfigFetch;
    void Initialize() { OnRemoteConfigFetch.Raise(false); }
    float GetRemoteSettingsFloat(const std::string&) const { return 0; }
    int GetRemoteSettingsInt(const std::string&) const { return 0; }
    bool GetRemoteSettingsBool(const std::string&) const { return false; }
    std::string GetRemoteSettingsString(const std::string&) const { return ""; }
};

} // namespace Modules::Firebase
