#pragma once
#include "engine/base/Fields.h"
#include "engine/base/ValuePlace.h"
#include <functional>

/// Gets a value and its place in the record.
using ValueVisitor = std::function<void(const Type& type, const void* value, const ValuePlace& place)>;

/// Shows every value that the record holds, those inside others too.
void VisitValues(const Class& record, const void* object, const ValueVisitor& visit);
