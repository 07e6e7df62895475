#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "sdk/signin/SocialNetwork.h"
#include "sdk/singletons/AssetSingleton.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

/// Ways to know who plays. The online account takes the one that the player has chosen.
namespace Modules::General {

class IAuthorizationService {
public:
    using Result = std::function<void(bool)>;
    virtual ~IAuthorizationService() = default;

    /// With every sign-in and sign-out.
    Base::Signal<const std::string&> OnIdChanged;

    /// Empty for somebody who is not signed in.
    const std::string& Id() const { return id; }
    virtual void LogIn(Result result) = 0;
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
    bool canUseDeviceId = false; // else the installation gets an id of its own
    void Describe(Base::Fields& f) override { FIELDS(f, canUseDeviceId); }
};

/// By this installation. Nobody has to do anything for it.
class DefaultAuthorizationService final : public IAuthorizationService {
public:
    DefaultAuthorizationService();
    void LogIn(Result result) override { result(false); }
    void LogOut() override {}
};

/// By the account that the player has with the store's game services.
class GPGSAuthorizationService final : public IAuthorizationService {
public:
    GPGSAuthorizationService();
    void LogIn(Result result) override;
    void LogOut() override;
};

/// By the player's profile in the social network.
class FacebookAuthorizationService final : public IAuthorizationService {
public:
    FacebookAuthorizationService();
    void LogIn(Result result) override;
    void LogOut() override;

    const SocialProfile& UserProfile() const { return SocialNetwork::Instance().user; }
    const std::vector<SocialProfile>& Friends() const { return SocialNetwork::Instance().friends; }

private:
    Base::Connection profileCame;
    Base::Connections answersCame; // to who signs in
};

/// The one service of each way.
class AuthorizationManager {
public:
    AuthorizationManager() { AddService(std::make_shared<DefaultAuthorizationService>()); }
    static AuthorizationManager& Instance();

    /// None, and a line in the log, when there is none.
    template <class T>
    std::shared_ptr<T> GetService() const {
        return std::static_pointer_cast<T>(Find(Base::TypeKey::Of<T>(), Base::TypeName<T>()));
    }
    /// Throws when there is one of this type.
    template <class T>
    std::shared_ptr<T> AddService(std::shared_ptr<T> service) {
        if (Has<T>()) throw std::invalid_argument("There is a service of this type");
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
