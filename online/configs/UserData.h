#pragma once

#include "online/conditions/ConditionInput.h"

namespace ZephOnline {

/// What the server may ask about the player when it chooses his config. The game derives its own record and lists more.
struct RCUserDataBase {
    std::string operationSystem;

    RCUserDataBase();
    virtual void Describe(Base::Fields& f) { FIELDS(f, operationSystem); }

protected:
    ~RCUserDataBase() = default;
};

class UserDataAccumulator {
public:
    /// The record, the application's version, and an id by which testers get a config of their choice.
    static ConditionInput FillConditionsInput(const RCUserDataBase& userData, const std::string& forcedConfigUserID);

    static constexpr const char *AppVersionKey = "AppVersion", *ForcedConfigUserIDKey = "ForcedConfigUserID";
};

} // namespace ZephOnline
