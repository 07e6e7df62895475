#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

/// Runs all tests of a program. They pass on every machine: the simulated device shows English texts and is in the time
/// zone UTC, whatever the machine is set to. `DeviceZone` selects another time zone.
int main(int argumentCount, char** arguments) {
    setenv("LC_ALL", "C", 1);
    setenv("TZ", "UTC0", 1);
    tzset();
    testing::InitGoogleMock(&argumentCount, arguments);
    return RUN_ALL_TESTS();
}
