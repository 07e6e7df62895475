#pragma once

#include "base/Signal.h"

#include <functional>
#include <map>
#include <stdexcept>
#include <string>

// Empty implementations of Firebase services, for games that keep settings, progress or accounts there but want to run
// without it. All of them report at once that there is no data. The game uses its own servers.
namespace Modules::Firebase {

struct FirebaseAnalyticsDummy {
    void SetUserConsent(bool) const {}
    void LogEvent(const std::string& /*name*/, const std::map<std::string, std::string>& /*parameters*/) const {}
    void SetUserProperty(const std::string& /*name*/, const std::string& /*value*/) const {}
    void SetScreenName(const std::string& /*name*/, const std::string& /*screenClass*/) const {}
    void SetUserId(const std::string&) const {}
};

struct FirebaseCrashlyticsDummy {
    void SetUserMetadata(const std::string& /*key*/, const std::string& /*value*/) const {}
    void SetUserId(const std::string&) const {}
    /// Throws, so that no exception is lost unnoticed.
    void LogException(const std::exception& error) const { throw std::runtime_error(error.what()); }
    void Log(const std::string&) const {}
};

struct FirebaseInstallationsDummy {
    void FetchInstanceId(const std::function<void(std::string)>& callback) const { callback(""); }
};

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
