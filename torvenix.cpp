// The program torvenix: one experiment, asked for at the console.
#include "kx4/experiments/experiment.h"

int main() { return torvenix::drvmain(); }
