#include "ui/rewards/RewardsWindow.h"
