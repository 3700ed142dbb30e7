using Corvane.Engine;

namespace Corvane.Game.Talk.Staging;

/// <summary>Where everybody is found from one moment on, for stages that have more than two: it is shown, and they are there.</summary>
public sealed class StageMoment : Component
{
    public List<StagePlace> places = [];

    protected override void OnEnable() => GetAbove<StageSet>(true)?.Put(places);
}
