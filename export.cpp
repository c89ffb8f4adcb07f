// What a host sees of the library.
#include "kx4.h"
