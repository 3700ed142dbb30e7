/*
 * Carries what a played script came to and words it as a report: failures first, then the figures
 * of the frames, then the verdict.
 */
namespace Corvane.Play;

/// <summary>What came out of a played script.</summary>
public sealed record PlayResult(IReadOnlyList<string> Failures, double Seconds, IReadOnlyList<double> FrameMilliseconds, double BytesPerFrame, double ShareWithoutBytes)
{
    /// <summary>What each picture took; nothing where nobody asked.</summary>
    public PictureTimes? Pictures { get; init; }

    public bool HasSucceeded => Failures.Count == 0;

    /// <summary>
    /// DefaultIfEmpty puts in a single 0, so that MaxBy has something to choose from without
    /// frames. Of 4, 9 and 9 ms the first 9 wins, at index 1, and is told as frame 2.
    /// </summary>
    private int Slowest => FrameMilliseconds.DefaultIfEmpty().Index().MaxBy(frame => frame.Item).Index;

    public override string ToString() => string.Join(Environment.NewLine,
    [
        .. Failures.Select(failure => "FAILED " + failure),
        FormattableString.Invariant($"{FrameMilliseconds.Count} frames in {Seconds:0.0} s, mean {FrameMilliseconds.DefaultIfEmpty().Average():0.00} ms, worst {FrameMilliseconds.DefaultIfEmpty().Max():0.0} ms (frame {Slowest + 1}), {BytesPerFrame:0} bytes a frame, none in {ShareWithoutBytes:0.0%} of them"),
        HasSucceeded ? "all steps held" : $"{Failures.Count} failed",
    ]);
}
