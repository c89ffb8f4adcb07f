// Incomplete LU factorizations in one factor layout of their own.
#pragma once

#include "kx4/common/sorts.h"  // absplit
