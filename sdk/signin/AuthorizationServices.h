#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "sdk/signin/SocialNetwork.h"
#include "sdk/singletons/AssetSingleton.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

// Ways to identify the player. The online account uses the one that the player has chosen.
namespace Modules::General {

class IAuthorizationService {
public:
    using LogInCallback = std::function<void(bool isSignedIn)>;
    virtual ~IAuthorizationService() = default;

    /// Raised at each sign-in and sign-out, with the new id.
    Base::Signal<const std::string&> OnIdChanged;

    /// Empty if the player is not signed in.
    const std::string& Id() const { return id; }
    virtual void LogIn(LogInCallback done) = 0;
    virtual void LogOut() = 0;

protected:
    void SetId(std::string value) {
        id = std::move(value);
        OnIdChanged.Raise(id);
    }

private:
    std::string id;
};

class AuthorizationSettings final : public AssetSingleton<AuthorizationSettings> {
public:
    bool canUseDeviceId = false; // uses the device's id instead of a random one
    void Describe(Base::Fields& f) override { FIELDS(f, canUseDeviceId); }
};

/// Identifies this installation of the game, without a sign-in.
class DefaultAuthorizationService final : public IAuthorizationService {
public:
    DefaultAuthorizationService();
    void LogIn(LogInCallback done) override { done(false); }
    void LogOut() override {}
};

/// Identifies the player by the account at the store's game services.
class GPGSAuthorizationService final : public IAuthorizationService {
public:
    GPGSAuthorizationService();
    void LogIn(LogInCallback done) override;
    void LogOut() override;
};

/// Identifies the player by their profile in the social network.
class FacebookAuthorizationService final : public IAuthorizationService {
public:
    FacebookAuthorizationService();
    void LogIn(LogInCallback done) override;
    void LogOut() override;

    const SocialProfile& UserProfile() const { return SocialNetwork::Instance().user; }
    const std::vector<SocialProfile>& Friends() const { return SocialNetwork::Instance().friends; }

private:
    Base::Connection profileUpdates;
    Base::Connections loginAnswers; // two for each LogIn(); an earlier one may still wait for its own
};

/// Holds one service of each type.
class AuthorizationManager {
public:
    AuthorizationManager() { AddService(std::make_shared<DefaultAuthorizationService>()); }
    static AuthorizationManager& Instance();

    /// Returns null, and logs a warning, if there is no such service.
    template <class T>
    std::shared_ptr<T> GetService() const {
        return std::static_pointer_cast<T>(Find(Base::TypeKey::Of<T>(), Base::TypeName<T>()));
    }
    /// Throws if there is a service of this type already.
    template <class T>
    std::shared_ptr<T> AddService(std::shared_ptr<T> service) {
        if (Has<T>()) throw std::invalid_argument("There is already a service of this type");
        services.emplace_back(Base::TypeKey::Of<T>(), service);
        return service;
    }
    template <class T>
    bool Has() const {
        return std::ranges::count(services, Base::TypeKey::Of<T>(), &Service::first) > 0;
    }
    std::shared_ptr<DefaultAuthorizationService> DefaultService() const {
        return GetService<DefaultAuthorizationService>();
    }

private:
    using Service = std::pair<Base::TypeKey, std::shared_ptr<IAuthorizationService>>;
    std::shared_ptr<IAuthorizationService> Find(Base::TypeKey type, std::string_view name) const;

    std::vector<Service> services;
};

} // namespace Modules::General
