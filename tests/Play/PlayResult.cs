namespace Corvane.Play;

/// <summary>What came out of a played script.</summary>
public sealed record PlayResult(IReadOnlyList<string> Failures, long Frames, double Seconds, double MeanMilliseconds, double WorstMilliseconds, long WorstFrame, double BytesPerFrame, double ShareWithoutBytes)
{
    public bool HasSucceeded => Failures.Count == 0;

    public override string ToString() => string.Join(Environment.NewLine,
    [
        .. Failures.Select(failure => "FAILED " + failure),
        FormattableString.Invariant($"{Frames} frames in {Seconds:0.0} s, mean {MeanMilliseconds:0.00} ms, worst {WorstMilliseconds:0.0} ms (frame {WorstFrame}), {BytesPerFrame:0} bytes a frame, none in {ShareWithoutBytes:0.0%} of them"),
        HasSucceeded ? "all steps held" : $"{Failures.Count} failed",
    ]);
}
