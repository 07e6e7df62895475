#pragma once

#include "online/configs/ConditionInput.h"

#include <vector>

namespace ZephOnline {

/// What the server may ask about the player when it chooses his config. The game derives its own record and lists more.
struct RCUserDataBase {
    std::string operationSystem;

    RCUserDataBase();
    virtual void Describe(Base::Fields& f) { FIELDS(f, operationSystem); }

    /// A field in words, for who writes the conditions, and what it can be if that is only a few values.
    struct Explanation {
        std::string Description;
        std::vector<std::string> AvailableValues;
    };
    virtual Explanation Explain(std::string_view field) const;

protected:
    ~RCUserDataBase() = default;
};

/// For those who write the server's conditions.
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
    /// The record, the application's version, and an id by which testers get a config of their choice.
    static ConditionInput FillConditionsInput(const RCUserDataBase& userData, const std::string& forcedConfigUserID);

    /// What conditions can ask of a record.
    static ApplicationConfigVariables GetClientUserDataFields(const RCUserDataBase& userData);

    static constexpr const char *AppVersionKey = "AppVersion", *ForcedConfigUserIDKey = "ForcedConfigUserID";
};

} // namespace ZephOnline
