/*
 * Registers the pet's data id under the account namespace.
 */
#include "model/Pet.h"

JSON_NAMESPACE("Common.Account")
FIELDS(Pet, PetDataId)
