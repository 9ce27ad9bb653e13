#include "Processors.h"

const std::vector<Processor>& Processors() {
    static const std::vector<Processor> all = {};
    return all;
}
