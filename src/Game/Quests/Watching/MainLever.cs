using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Watching;

/// <summary>A lever that stands up until a step of the story pulls it, and hangs down from then on.</summary>
public sealed class MainLever : Component
{
    private const float SecondsToPull = 0.5f;

    /// <summary>Whose step pulls it.</summary>
    public string quest = "";
    public string step = "";

    /// <summary>Degrees from the vertical towards whoever pulls, up and down.</summary>
    public float up = 19f, down = 152f;

    [Inject] private QuestManager _quests = null!;

    private float _pulled;
    private bool _isDown;

    [Callable]
    public void Pull() => _isDown = true;

    protected override void OnStart()
    {
        _isDown = _quests.GetQuest(quest) is { status: QuestStatus.Completed } || _quests.GetQuest(quest)?.GetObjective(step) is { isCompleted: true };
        _pulled = _isDown ? 1f : 0f;
        Turn();
    }

    protected override void OnFrame()
    {
        if (_isDown && _pulled < 1f)
        {
            _pulled = MathF.Min(1f, _pulled + Time.FrameTime / SecondsToPull);
            Turn();
        }
    }

    private void Turn() => Transform.LocalRotation = Maths.Turn(0f, -Maths.Lerp(up, down, Maths.SmoothStep(0f, 1f, _pulled)), 0f);
}
