namespace Corvane.Engine.Navigation;

/// <summary>A component where people come to. Only ground from which such a place can be reached is kept in the navigation mesh.</summary>
public interface IMarkedPlace;
