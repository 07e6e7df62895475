#pragma once

#include "base/Signal.h"

#include <functional>
#include <map>
#include <stdexcept>
#include <string>

/// For games that let Firebase keep settings, progress or accounts, or that don't want to tell it anything. This one has
/// servers of its own: here they always answer that there is nothing.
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
    /// So that nothing is reported there unseen.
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
