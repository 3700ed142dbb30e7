using System.Reflection;
using Xunit.Abstractions;
using Xunit.Sdk;

[assembly: TestFramework("Corvane.Game.Tests.SideBySide", "Corvane.Game.Tests")]

namespace Corvane.Game.Tests;

/// <summary>Tests of one class run one after the other, which leaves most cores idle where each plays the game for minutes:
/// what is marked as long runs side by side, and begins first.</summary>
public sealed class SideBySide(IMessageSink messages) : XunitTestFramework(messages)
{
    /// <summary>The trait of tests that play the whole game: <c>[Trait(SideBySide.Run, SideBySide.Long)]</c>.</summary>
    public const string Run = "Run";

    /// <inheritdoc cref="Run" />
    public const string Long = "long";

    protected override ITestFrameworkExecutor CreateExecutor(AssemblyName assemblyName) => new Executor(assemblyName, SourceInformationProvider, DiagnosticMessageSink);

    private sealed class Executor(AssemblyName assembly, ISourceInformationProvider sources, IMessageSink messages) : XunitTestFrameworkExecutor(assembly, sources, messages)
    {
        // xUnit runs collections side by side and gives each class one; a test changes its collection only by this setter.
        private static readonly PropertyInfo s_method = typeof(TestMethodTestCase).GetProperty(nameof(TestMethodTestCase.TestMethod))!;

        protected override void RunTestCases(IEnumerable<IXunitTestCase> testCases, IMessageSink executionMessageSink, ITestFrameworkExecutionOptions executionOptions)
        {
            List<IXunitTestCase> all = [.. testCases.OrderByDescending(IsLong)];
            foreach (IXunitTestCase test in all.Where(IsLong))
            {
                var alone = new TestClass(new TestCollection(TestAssembly, null, test.DisplayName), test.TestMethod.TestClass.Class);
                s_method.SetValue(test, new TestMethod(alone, test.TestMethod.Method));
            }

            base.RunTestCases(all, executionMessageSink, executionOptions);
        }

        private static bool IsLong(IXunitTestCase test) => test.Traits.TryGetValue(Run, out List<string>? values) && values.Contains(Long);
    }
}
