#include "online/configs/UsingConfig.h"

namespace ZephOnline {

bool UsingConfig::IsEquals(const UsingConfig& other) const {
    for (const auto text :
         {&UsingConfig::ConfigId, &UsingConfig::VersionName, &UsingConfig::VersionId, &UsingConfig::TestName,
          &UsingConfig::TestId, &UsingConfig::GroupName, &UsingConfig::GroupId})
        if (this->*text != other.*text) return false;
    return true;
}

UsingConfig::StateChange UsingConfig::FindStateChange(const UsingConfig& old) const {
    if (!old.IsInTest()) return IsInTest() ? StateChange::EnterInTest : StateChange::StillNoTest;
    if (!IsInTest()) return StateChange::ExitFromTest;
    return TestId == old.TestId ? StateChange::StillInTest : StateChange::ReenterInOtherTest;
}

std::string UsingConfig::AsString() const {
    const auto named = [](const std::string& name, const std::string& id) {
        return id.empty() ? " NO" : name + " [" + id + "]";
    };
    return "Config: [" + ConfigId + "]\n Version: " + named(VersionName, VersionId) +
           "\n Test: " + named(TestName, TestId) + "\n Group: " + named(GroupName, GroupId);
}

void UsingConfig::Describe(Base::Fields& f) {
    FIELDS(f, ConfigId, VersionName, VersionId, TestName, TestId, GroupName, GroupId, ResultConfigHash);
}

} // namespace ZephOnline
