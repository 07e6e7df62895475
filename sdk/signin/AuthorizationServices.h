#pragma once

#include "base/Signal.h"
#include "sdk/signin/SocialNetwork.h"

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
};

} // namespace Modules::General
