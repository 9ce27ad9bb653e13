/*
 * Registers the one field of a pet for serialization, under the account namespace.
 */
#include "model/characters/Pet.h"

JSON_NAMESPACE("Common.Account")
FIELDS(Pet, PetDataId)
