using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>Somebody who lies on his back and can't get up by himself: the interact key helps him to his feet.</summary>
public sealed class OnHisBack : StepPart
{
    private const float OutOfSight = 18f;

    [MustBeSet] public ClipPlayer? body;
    public ClipTransition? lies;
    public ClipTransition? rises;
    public ClipTransition? stands;

    private bool _isUp;

    /// <summary>He goes home later, when nobody looks.</summary>
    public override bool MayLeave => !IsPlayerWithin(OutOfSight);

    internal override bool IsOffered => !_isUp;

    internal override bool HasKey => !_isUp;

    internal override bool OnKey()
    {
        _isUp = true;
        body!.Play(rises);
        Run(GetUp(rises?.Clip?.Length ?? 0f));
        return true;
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        body!.Play(_isUp ? stands : lies);
    }

    private IEnumerator GetUp(float seconds)
    {
        yield return Wait.Seconds(seconds);
        body!.Play(stands);
        Finish();
    }
}
