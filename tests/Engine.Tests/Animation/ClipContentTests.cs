using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Xunit.Abstractions;

namespace Corvane.Engine.Tests.Animation;

public class ClipContentTests(ITestOutputHelper output)
{
    private static readonly Lazy<ClipLibrary> s_clips = new(() =>
    {
        var clips = new ClipLibrary();
        clips.AddFolder(Path.Combine(ContentFolder.Find(), "data", "clips"), problem => throw new ContentException(problem));
        return clips;
    });

    [Fact]
    public void All_clips_keep_their_measure()
    {
        output.WriteLine(ClipMeasures.Heading);
        foreach (MotionClip clip in s_clips.Value.All)
        {
            output.WriteLine(ClipMeasures.Of(clip).ToString());
        }
    }
}
