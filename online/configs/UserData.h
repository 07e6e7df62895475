#pragma once

#include "online/configs/ConditionInput.h"

#include <vector>

namespace ZephOnline {

/// Values that describe the player, by which the server chooses configs. The game adds more in a subclass.
struct RCUserDataBase {
    std::string operationSystem;

    RCUserDataBase();
    virtual void Describe(Base::Fields& f) { FIELDS(f, operationSystem); }

    /// Description of a field, for people who write conditions on the server, and its possible values if there are only
    /// few.
    struct Explanation {
        std::string Description;
        std::vector<std::string> AvailableValues;
    };
    virtual Explanation Explain(std::string_view field) const;

protected:
    ~RCUserDataBase() = default;
};

/// Description of one value that conditions can use.
struct ApplicationConfigVariable {
    std::string name, fieldType, description;
    std::vector<std::string> availableValues;

    void Describe(Base::Fields& f) { FIELDS(f, name, fieldType, description, availableValues); }
};
struct ApplicationConfigVariables {
    std::vector<ApplicationConfigVariable> variables;
    void Describe(Base::Fields& f) { FIELDS(f, variables); }
};

class UserDataAccumulator {
public:
    /// Collects the fields of `userData`, the version of the game, and an id with which testers can choose a config.
    static ConditionInput FillConditionsInput(const RCUserDataBase& userData, const std::string& forcedConfigUserID);

    /// Describes all values that conditions can use.
    static ApplicationConfigVariables GetClientUserDataFields(const RCUserDataBase& userData);

    static constexpr const char *AppVersionKey = "AppVersion", *ForcedConfigUserIDKey = "ForcedConfigUserID";
};

} // namespace ZephOnline
