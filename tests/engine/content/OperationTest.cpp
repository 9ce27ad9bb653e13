/*
 * Checks that All, given fifty operations already done and one of them failed, ends within three
 * frames, not one for each, and then throws the failure as an AggregateError.
 */
#include "engine/content/Operation.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

TEST(OperationTest, WaitingForManyThatAreDoneTakesNoFrameForEach) {
    std::vector<Operation> operations(50);
    const auto failed = std::make_shared<OperationState>();
    failed->Status = OperationStatus::Failed;
    failed->Done.Fail(std::make_exception_ptr(std::runtime_error("lost")));
    operations[30] = Operation(failed);
    Task<> all = All(operations);
    for (int frame = 0; frame < 3; frame++)
        Frame::Run(0.01);
    ASSERT_TRUE(all.IsDone());
    EXPECT_THROW(all.await_resume(), AggregateError);
}
