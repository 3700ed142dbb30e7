using BenchmarkDotNet.Attributes;

namespace Corvane.Bench;

/// <summary>The people may cost one millisecond: the difference between the two.</summary>
[MemoryDiagnoser]
public class PeopleInTheStreet : BusyStreet
{
    [Params(false, true)]
    public bool WithPeople { get; set; }

    [GlobalSetup]
    public void Begin() => GoOut().Enabled = WithPeople;
}
