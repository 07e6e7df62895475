#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>
#include <string>

namespace Dodi {

/// When features have last invited the player by themselves, by their names. Nobody likes to say no every day.
class InvitationsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Invitations";
    static constexpr int StorageVersion = 1;

    struct Invitation {
        Base::DateTime Time;
        std::int32_t Refusals = 0; // in a row
        void Describe(Base::Fields& f) { FIELDS(f, Time, Refusals); }
    };
    std::map<std::string, Invitation> Last;

    bool MayCome(const std::string& feature, Base::DateTime now) const;
    void HasCome(const std::string& feature, bool isRefused, Base::DateTime now);
    void Describe(Base::Fields& f) override { FIELDS(f, Last); }
};

} // namespace Dodi
